// The commands that copy nodes, as outlines, lines or generated source, and those that take away what follows.
#include <algorithm>
#include <string>
#include <utility>

#include "editing/clipboard.h"
#include "editing/delete.h"
#include "editing/edit.h"
#include "editing/title_editor.h"
#include "outline/flow_target.h"
#include "outline/node_text.h"
#include "outline/panes.h"
#include "outline/parts.h"
#include "platform/toolkit.h"
#include "settings/command.h"

namespace {

// --- Copy, and delete following

void DeleteFollowing(Document& document) {
  Node* selected = document.tree.Selected();
  if (MarkFits(document, Shape::Siblings)) return DeleteOperand(document, Deletion::Delete);

  std::vector<Node*> nodes;
  for (Node* first : TakeOperand(document, {Shape::Counterparts}).nodes) {
    const std::vector<Node*> following = WithBranches(SiblingsFrom(first));
    nodes.insert(nodes.end(), following.begin(), following.end());
  }
  if (!MayGo(document, nodes.front(), Deletion::Delete)) return;
  const TreeEdit edit(document, Reason::Deleting);
  CopyNodes(nodes);
  const NodeRef previous = selected->PrevSibling();
  EraseNodes(nodes);
  if (previous) document.tree.Select(previous);
}

void CopyNodeCommand(Command& command) {
  Document& document = FocusedDocument();
  const bool deletes = command.variant == "delete-following", copies = !command.variant.starts_with("delete-");
  if (IsEditingTitle(document)) {
    if (copies) CopyFromTitle(document);
    if (deletes) CutFromTitle(document, TitleCut::ToEnd);
    return;
  }
  if ((copies && RunInTextPanel("PopCopy")) || (deletes && RunInTextPanel("ComItemKill"))) return;
  if (deletes) return DeleteFollowing(document);
  if (!copies) return DeleteFollowingSamePositions(document, command.variant == "delete-places-to-end");
  const bool following = command.variant == "following" && !MarkFits(document, Shape::Siblings);
  CopyNodes(WithBranches(following ? SiblingsFrom(document.tree.Selected()) : TakeOperand(document).nodes),
            command.variant == "visible");
}
const CommandEntry copyNodeCommand{"CopyNodeCommand", CopyNodeCommand};

// --- Collecting

void DoAddToCopy(Command& command) {
  Document& document = FocusedDocument();
  if (&document == &WorkDocument() || IsEditingTitle(document)) return;
  Node* selected = document.tree.Selected();
  if (command.variant == "outline") {
    CopyText(document, "root ()\n" + TextOfNodes({selected}, false, 1));
  } else if (command.variant == "node" && !MarkFits(document, Shape::Siblings)) {
    AddNodesToClipboard({selected}, false);
  } else {
    AddNodesToClipboard(TakeOperand(document).nodes);
  }
}
const CommandEntry doAddToCopy{"DoAddToCopy", DoAddToCopy};

const CommandEntry clearClipboard{"ClearClipboard", [](Command&) { SetClipboardText(""); }};

// --- Statements

std::vector<Node*> StatementOf(Node* node) {
  Node* last = GetStatementLastNode(node);
  Node* first = GetStatementFirstNode(node, last);
  return WithBranches(first->Parent() == last->Parent() ? SiblingsBetween(first, last) : std::vector{node});
}

void CopyStatement(Command&) {
  const Document& document = FocusedDocument();
  Node* selected = document.tree.Selected();
  if (selected->Parent() && !IsEditingTitle(document)) CopyNodes(StatementOf(selected));
}
const CommandEntry copyStatement{"CopyStatement", CopyStatement};

void DeleteStatement(Command&) {
  Document& document = FocusedDocument();
  Node* selected = document.tree.Selected();
  if (!selected->Parent() || IsEditingTitle(document)) return;
  const std::vector<Node*> nodes = StatementOf(selected);
  const TreeEdit edit(document, Reason::Deleting);
  CopyNodes(nodes);
  EraseNodes(nodes);
}
const CommandEntry deleteStatement{"DeleteStatement", DeleteStatement};

// --- Nodes as lines

using LineOfNode = std::optional<std::string> (*)(const Node*);

template <char separator>
std::optional<std::string> NameAndText(const Node* node) {
  const std::string body = GetNodeBodyText(node);
  std::string line = IsTextNode(node) ? std::string() : node->rec.name;
  if (!body.empty()) line.append(1, separator).append(body);
  return line;
}
std::optional<std::string> UnlessEmpty(std::string text) {
  return text.empty() ? std::nullopt : std::optional(std::move(text));
}

struct LineItem {
  std::string_view variant;
  LineOfNode line;
};
constexpr LineItem kLineItems[] = {
    {"name-and-text", NameAndText<' '>},
    {"name-comma-text", NameAndText<','>},
    {"name-tab-text", NameAndText<'\t'>},
    {"texts", [](const Node* node) { return UnlessEmpty(GetNodeBodyText(node)); }},
    {"types", [](const Node* node) { return UnlessEmpty(GetNodeHeadText(node)); }},
    {"names", [](const Node* node) { return std::optional(IsTextNode(node) ? std::string() : node->rec.name); }},
};

void CopyAsLines(Command& command) {
  const auto* row = RowOf(kLineItems, command);
  if (!row) return;

  Document& document = FocusedDocument();
  const std::vector<Node*> nodes = TakeOperand(document).nodes;
  const Node* end = nodes.back()->NextOutside();
  const int level = nodes.front()->Level();
  std::string text;
  for (const Node* node = nodes.front(); node != end;) {
    if (IsNoteNode(node)) {
      node = node->NextOutside();
      continue;
    }
    if (const auto line = row->line(node)) text.append(node->Level() - level, '\t').append(*line).append("\n");
    node = command.value == "visible" && !node->expanded ? node->NextOutside() : node->Next();
  }
  CopyText(document, text);
}
const CommandEntry copyAsLines{"CopyAsLines", CopyAsLines};

}  // namespace
