// Nodes are commented out by moving them into a note, which no source holds; dissolving it brings them back.
#include "editing/comments.h"

#include <algorithm>

#include "base/text.h"
#include "editing/class_rows.h"
#include "editing/edit.h"
#include "editing/title_editor.h"
#include "outline/node_language.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/panes.h"
#include "outline/parts.h"
#include "outline/shown_rows.h"
#include "platform/clock.h"
#include "platform/messages.h"
#include "platform/tree_view.h"
#include "settings/command.h"
#include "settings/lists.h"

static constexpr std::string_view kCommentedOut = "commented out";

std::string CommentedOutToday() { return std::string(kCommentedOut) + " (" + FormatDate(Now(), "yyyy/m/d") + ")"; }

namespace {

Node* AddNoteBefore(Node* node) {
  NoteRowsChange(node->Parent());
  return CreateNode(Place::Before, node, "_note ()", CommentedOutToday());
}

bool IsContainer(const Node* node) { return GetNodeHeadText(node).starts_with(kCommentedOut); }

void PutInto(Node* container, const std::vector<Node*>& nodes) {
  MoveNodes(nodes, Place::LastChild, container);
  SetExpanded(container, false);
}

// Into a note of their own, with those that can't stand without them.
Node* CommentOutSiblings(const std::vector<Node*>& nodes) {
  const std::vector<Node*> rows = WithBranches(nodes);
  Node* container = AddNoteBefore(rows.front());
  PutInto(container, rows);
  return container;
}

// What the user wrote behind the date.
std::string RemarkOf(const Node* container) {
  const std::string head = GetNodeHeadText(container), body = GetNodeBodyText(container);
  const std::string_view behind = Trim(std::string_view(head).substr(kCommentedOut.size()));
  const std::string remark(behind.starts_with('(') ? Trim(SplitAt(behind, ")").after) : behind);
  return remark.empty() || body.empty() ? remark + body : remark + std::string(kLineMark) + body;
}

// What the text of a container says beside the date stays as a node of its own.
void DissolveWithRemark(Node* node) {
  const std::string remark = IsContainer(node) ? RemarkOf(node) : std::string();
  if (!remark.empty()) CreateNode(Place::Before, node, "_ ()", "%% " + remark);
  Dissolve(node);
}

void CommentOut(Document& document, const Command& command) {
  const bool alone = command.variant == "alone";
  const Operand operand = TakeOperand(document, {Shape::Siblings, Shape::Counterparts});
  if (!operand.nodes.front()->Parent()) return;
  const TreeEdit edit(document, Reason::Moving);
  Node* container = nullptr;
  if (operand.shape == Shape::Counterparts) {
    for (Node* node : operand.nodes) container = CommentOutSiblings({node});
  } else {
    const std::vector<Node*> nodes =
        alone || operand.shape == Shape::Siblings ? operand.nodes : SiblingsFrom(operand.nodes.front());
    if (command.variant == "split") {
      PutInto(container = CreateNode(Place::Before, nodes.front(), "_continued ()"), nodes);
    } else {
      container = CommentOutSiblings(nodes);
    }
  }
  document.tree.Select(container);
}

// Only comments: the nodes around and between them stay.
void BringBack(Document& document) {
  const std::vector<Node*> nodes = TakeOperand(document, {Shape::Siblings, Shape::Line}).nodes;
  const TreeEdit edit(document, Reason::Moving);
  for (auto node = nodes.rbegin(); node != nodes.rend(); ++node) {
    if ((*node)->Parent() && IsContainer(*node)) DissolveWithRemark(*node);
  }
}

// Of a line of descent every node is dissolved but what stands below it.
void DissolveNodes(Document& document) {
  const Operand operand = TakeOperand(document, {Shape::Siblings, Shape::Line});
  if (!operand.nodes.front()->Parent()) return;
  const TreeEdit edit(document, Reason::Moving);
  const bool isLine = operand.shape == Shape::Line && operand.nodes.size() > 1;
  std::vector<Node*> nodes = operand.nodes;
  if (isLine) {
    nodes = SiblingsFrom(operand.nodes.back()->Parent()->FirstChild());
    std::erase_if(nodes, [&](const Node* child) { return !child->HasChildren() && child != operand.nodes.back(); });
    nodes.insert(nodes.end(), operand.nodes.rbegin() + 1, operand.nodes.rend());
  }
  for (const NodeRef& node : std::vector<NodeRef>(nodes.begin(), nodes.end())) {
    if (node) DissolveWithRemark(node);  // an "else" has gone with its "if"
  }
}

void InsertDateIntoTitle(Document& document) {
  const TreeView& view = *PaneOf(document).view;
  const std::string text = view.EditText();
  const size_t start = view.EditSelectionStart();
  SetTitleEditorText(document, text.substr(0, start),
                     FormatDate(Now(), Lists.dateFormatToMemos.Current(), JapaneseUI()),
                     text.substr(start + view.EditSelectionLength()));
}

bool IsCommentedOut(const Document& document) {
  const Node *selected = document.tree.Selected(), *marked = document.marked;
  if (MarkFits(document, Shape::Siblings))
    return IsContainer(document.tree.IsBefore(marked, selected) ? marked : selected);
  return IsContainer(selected) || (MarkFits(document, Shape::Line) && IsContainer(marked));
}

void CommentOutNodes(Command& command) {
  Document& document = FocusedDocument();
  if (IsEditingTitle(document)) {
    if (command.variant == "dissolve") InsertDateIntoTitle(document);
    return;
  }
  if (command.variant == "dissolve") return DissolveNodes(document);
  if (IsCommentedOut(document)) return BringBack(document);
  CommentOut(document, command);
}
const CommandEntry commentOutNodes{"CommentOutNodes", CommentOutNodes};

// --- What helps to find errors; in a text document the classes

bool IsDebugNode(const Node* node) { return IsTraceNode(node) || IsDebugPrintNode(node); }

struct CommentedKind {
  std::string_view variant;  // with "-out" into a comment, else back
  bool (*fits)(const Node* node);
  std::string_view name;
};
constexpr CommentedKind kCommentedKinds[] = {
    {"debug", IsDebugNode, "DebugPrint/Trace"},
    {"trace", [](const Node* node) { return IsTraceNode(node); }, "Trace"},
    {"excluded", [](const Node* node) { return IsExcludedNode(node); }, "excluded"},
};
constexpr CommentedKind kDoneItems = {"", [](const Node* node) { return IsClassNode(node); }, "DebugPrint/Trace"};

// Prints with something below them and those that tell of generated files stay.
bool CanBeCommentedOut(const Node* node, const CommentedKind& kind) {
  if (IsInNoteNode(node) || !kind.fits(node)) return false;
  if (!IsDebugNode(node)) return true;
  return !node->HasChildren() && (IsTraceNode(node) || !Contains(GetNodeHeadText(node), "\"generated "));
}

// Neighbours share a container.
void PutIntoNote(Node* node) {
  Node* previous = node->PrevSibling();
  const bool joins = previous && IsContainer(previous) && node->Prev()->Parent() == previous;
  PutInto(joins ? previous : AddNoteBefore(node), {node});
}

void CommentOutDebugPrints(Command& command) {
  Document& document = FocusedDocument();
  const TextPair variant = SplitAt(command.variant, "-");
  const bool out = variant.found;
  const CommentedKind* kind = std::ranges::find(kCommentedKinds, variant.before, &CommentedKind::variant);
  if (kind == std::end(kCommentedKinds)) return;
  if (variant.before == "debug" && IsTextLanguage(GetNodeLanguage(document.tree.Selected()))) kind = &kDoneItems;
  const std::vector<Node*> tops = TakeOperand(document).nodes;
  std::vector<Node*> found;
  const Node* end = tops.back()->NextOutside();
  for (Node* node = tops.front(); node != end;) {
    const bool fits =
        node->Level() > 1 && (out ? CanBeCommentedOut(node, *kind) : IsNoteNode(node->Parent()) && kind->fits(node));
    if (fits) found.push_back(node);
    node = fits ? node->NextOutside() : node->Next();
  }
  if (found.empty()) return;
  {
    const TreeEdit edit(document, Reason::Moving);
    const NodeRef selected = document.tree.Selected();
    for (Node* node : found) {
      if (out) {
        PutIntoNote(node);
      } else if (IsNoteNode(node->Parent())) {  // unless it came back with the one before it
        DissolveWithRemark(node->Parent());
      }
    }
    document.tree.Select(selected);
  }
  const std::string count = std::to_string(found.size()), name(kind->name);
  ShowMessageLang(name + " を " + count + (out ? "箇所ｺﾒﾝﾄｱｳﾄしました" : "箇所ｺﾒﾝﾄｱｳﾄから戻しました"),
                  (out ? "Commented out " : "De-commented out ") + name + " " + count + " places");
}
const CommandEntry commentOutDebugPrints{"CommentOutDebugPrints", CommentOutDebugPrints};

// --- The same element in each of the groups that follow

// What is in a note of its own is brought back; a larger note around it stays.
void ToggleItemElementComment(Command&) {
  Document& document = FocusedDocument();
  const Node* selected = document.tree.Selected();
  if (selected->Parent() && IsNoteNode(selected->Parent())) selected = selected->Parent();
  if (!selected->Parent()) return;
  const size_t index = selected->SiblingIndex();
  const bool out = !IsInNoteNode(selected);
  std::vector<Node*> elements;
  for (const Node* group = selected->Parent(); group; group = group->NextSibling()) {
    if (IsNoteNode(group)) continue;
    Node* element = ChildAt(group, index);
    if (!element) break;
    if (out ? !IsInNoteNode(element) : IsNoteNode(element)) elements.push_back(element);
  }
  const TreeEdit edit(document, Reason::Moving);
  for (Node* element : elements) {
    if (out) {
      CommentOutSiblings({element});
    } else {
      DissolveWithRemark(element);
    }
  }
}
const CommandEntry toggleItemElementComment{"ToggleItemElementComment", ToggleItemElementComment};

}  // namespace
