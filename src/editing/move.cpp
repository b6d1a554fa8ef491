#include "editing/move.h"

#include "base/regex.h"
#include "base/text.h"
#include "editing/convert/text_nodes.h"
#include "editing/edit.h"
#include "editing/title_editor.h"
#include "outline/flow_target.h"
#include "outline/next_line.h"
#include "outline/node_kinds.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/outside_text.h"
#include "outline/panes.h"
#include "outline/parts.h"
#include "outline/pictures.h"
#include "outline/shown_rows.h"
#include "platform/memo.h"
#include "platform/tree_view.h"
#include "settings/command.h"
#include "settings/panels.h"

namespace {

// --- Demote and promote

void MoveIntoPrevSibling(Command& command) {
  Document& document = FocusedDocument();
  if (IsEditingTitle(document)) return;
  const bool following = command.variant == "following";
  Demote(document, following ? Operand{SiblingsFrom(document.tree.Selected())}
                             : TakeOperand(document, {Shape::Siblings, Shape::Counterparts}));
}
const CommandEntry moveIntoPrevSibling{"MoveIntoPrevSibling", MoveIntoPrevSibling};

std::vector<Node*> NodesToPromote(Document& document, bool following) {
  return following ? SiblingsFrom(document.tree.Selected())
                   : TakeOperand(document, {Shape::Siblings, Shape::Level}).nodes;
}

void PromoteNodes(Command& command) {
  Document& document = FocusedDocument();
  if (&document != &MainDocument() || IsEditingTitle(document)) return;
  Promote(document, NodesToPromote(document, command.variant == "following"));
}
const CommandEntry promoteNodes{"PromoteNodes", PromoteNodes};

// With Shift the siblings that follow go along. Out of the root there is no place.
void ImbedNodes(Command& command) {
  Document& document = FocusedDocument();
  const bool following = command.shift && !MarkFits(document, Shape::Siblings);
  if (!IsEditingTitle(document)) Promote(document, NodesToPromote(document, following));
}
const CommandEntry imbedNodes{"ImbedNodes", ImbedNodes};

// --- Dissolve

void RemoveNodesKeepChildren(Command&) {
  Document& document = FocusedDocument();
  if (!document.tree.Selected()->Parent() || IsEditingTitle(document)) return;
  const std::vector<Node*> nodes = TakeOperand(document, {Shape::Counterparts}).nodes;
  const TreeEdit edit(document, Reason::Deleting);
  for (Node* node : nodes) Dissolve(node);
}
const CommandEntry removeNodesKeepChildren{"RemoveNodesKeepChildren", RemoveNodesKeepChildren};

// --- To the end

void MoveToLast(Command&) {
  Document& document = FocusedDocument();
  Node* selected = document.tree.Selected();
  Node* last = AncestorWhere(selected, IsGlossaryNode);  // its terms stay there
  if (!last) last = document.tree.Root();
  for (Node* next = last; next; next = last->expanded ? BeforeGlossary({Place::LastChild, last}).Before() : nullptr) {
    last = next;
  }
  if (last == selected || !selected->Parent() || last->IsInside(selected) || !last->Parent()) return;
  const TreeEdit edit(document, Reason::Moving);
  MoveNodes(WithBranches({selected}), Place::After, last);
}
const CommandEntry moveToLast{"MoveToLast", MoveToLast};

// A leaf has no last child; its text goes to the node before it.
void GoToLastChild(Command& command) {
  Document& document = FocusedDocument();
  Node* selected = document.tree.Selected();
  if (IsEditingTitle(document) || document.tree.Count() < 2) return;
  if (!selected->HasChildren()) {
    if (const CommandBody append = FindCommand("AppendTextToPrevNode")) append(command);
    return;
  }
  Node* end = GetStatementLastNode(selected);
  if (end != selected) return document.tree.Select(end);
  const bool takesParent = IsSpareSignInNode(selected) && selected->Parent();
  document.tree.Select(takesParent ? selected->Parent()->FirstChild() : selected->LastChild());
}
const CommandEntry goToLastChild{"GoToLastChild", GoToLastChild};

// --- Copies and definitions

void CopyTitles(const Node* from, Node* to) {
  const int shift = to->Level() - from->Level();
  const Node* end = from->NextOutside();
  Node* last = to;
  for (const Node* node = from->FirstChild(); node && node != end; node = node->Next()) {
    while (last->Level() >= node->Level() + shift) last = last->Parent();
    SetExpanded(last, true);
    last = CreateNode(Place::LastChild, last, node->title);
  }
}

// Only the titles: a pattern to be filled with other texts.
void DuplicateTree(Command&) {
  Document& document = FocusedDocument();
  Node* selected = document.tree.Selected();
  if (!selected->Parent()) return;
  const TreeEdit edit(document, Reason::Inserting);
  CopyTitles(selected, CreateNode(Place::Before, selected, selected->title));
}
const CommandEntry duplicateTree{"DuplicateTree", DuplicateTree};

// --- From the text into the name

std::string WithoutLinkMarks(std::string_view text) {
  static const Regex opening(R"(\[\[)"), label(R"(![^\]]*\]\])");
  return label.ReplaceAll(opening.ReplaceAll(text, ""), "");
}

std::string AsName(std::string_view text) {
  static const Regex blanks("[ \r\t\n]+");
  std::vector<std::string> parts = Split(TrimLeft(text), "://");  // an address keeps its slashes
  for (std::string& part : parts) part = ReplaceAll(part, "//", "");
  return std::string(TrimRight(blanks.ReplaceAll(WithoutLinkMarks(Join(parts, "://")), " ")));
}

std::string JoinedName(const std::string& name, const std::string& text, bool append) {
  return append && name != "_text" && !name.empty() ? name + " " + text : text;
}

// In the title editor: the start of the text, as far as the caret.
void MoveTypedTextToName(Document& document, bool append) {
  TreeView& view = *PaneOf(document).view;
  const std::string line = view.EditText();
  const size_t kind = line.find(" ()"), text = line.find(kHeadBodySeparator), caret = view.EditSelectionStart();
  if (kind == std::string::npos || text == std::string::npos || text + kHeadBodySeparator.size() > caret) return;
  const std::string name = line.substr(0, kind);
  const std::string taken = WithoutLinkMarks(
      std::string_view(line).substr(text + kHeadBodySeparator.size(), caret - text - kHeadBodySeparator.size()));
  if (taken == name) return;
  const std::string newName = JoinedName(name, taken, append);
  view.SetEditText(newName + line.substr(kind));
  view.SelectEditText(caret + newName.size() - name.size(), view.EditSelectionLength());
}

// From the panel: the selected text, or the line up to the caret. With the caret at the start of a single line all of
// it becomes the name, and nothing stays of the text.
void MovePanelTextToName(Node* node, Memo& memo, bool append) {
  std::string text = memo.SelectedText();
  const size_t caret = memo.SelectionStart(), line = memo.LineStart(memo.LineOf(caret));
  if (text.empty()) text = memo.Text().substr(line, caret - line);
  const bool takesAll = text.empty() && memo.LineCount() < 2;
  if (takesAll) text = memo.Text();
  const std::string name = AsName(text), taken = HoldsWords(node) ? TitleOfWords(node, name) : name;
  if (taken.empty() || taken == node->rec.name) return;
  KeepLinksTo({node});
  if (takesAll && taken == name) SetNodeBodyWithPreview(node, "");
  SetNodeName(node, JoinedName(node->rec.name, taken, append));
  LeadLinksOn();
}

void MoveTextToNodeName(Command& command) {
  Document& document = MainDocument();
  const bool append = command.variant != "replace";
  if (IsEditingTitle(document)) return MoveTypedTextToName(document, append);
  Memo* memo = TextPanel().memo;
  if (memo && memo->HasFocus()) MovePanelTextToName(document.tree.Selected(), *memo, append);
}
const CommandEntry moveTextToNodeName{"MoveTextToNodeName", MoveTextToNodeName};

// --- Names and signs

void NameToText(Command&) {
  Document& document = FocusedDocument();
  Node* node = document.tree.Selected();
  if (!node->Parent()) return;
  const std::string name = TitleAsText(node->rec.name), body = GetNodeBodyText(node);
  SetNodeName(node, "_text");
  SetNodeBody(node, body.empty() ? name : name + std::string(kLineMark) + body);
}
const CommandEntry nameToText{"NameToText", NameToText};

// What stands below a setting is on no page and in no source. A header or footer says its rows.
bool TakesRows(const Node* node) {
  constexpr DirectiveTest isSetting{kSettingDirective | kOptionDirective};
  return !isSetting(node) || node->rec.name.starts_with("_header") || node->rec.name.starts_with("_footer");
}

}  // namespace

bool Demote(Document& document, const Operand& operand) {
  const Node* selected = document.tree.Selected();
  if (!operand.nodes.front()->PrevSibling()) return false;
  const TreeEdit edit(document, Reason::Moving);
  const auto move = [&](const std::vector<Node*>& rows) {
    const std::vector<Node*> nodes = WithBranches(rows);
    Node* target = nodes.front()->PrevSibling();
    if (!target || !TakesRows(target)) return;
    const bool staysFolded = IsNoteNode(target) && !target->expanded && target->HasChildren();
    MoveNodes(nodes, Place::LastChild, target);
    if (staysFolded && selected->Parent() == target) document.tree.Select(target);
    if (!staysFolded) document.tree.Expand(target);
  };
  if (operand.shape != Shape::Counterparts) {
    move(operand.nodes);
  } else {
    for (Node* node : operand.nodes) move({node});
  }
  return true;
}

bool Promote(Document& document, const std::vector<Node*>& nodes) {
  if (nodes.front()->Level() < 2) return false;  // beside the root there is no place
  const TreeEdit edit(document, Reason::Moving);
  for (size_t end = nodes.size(); end > 0;) {  // the last first, so that all stay in their order
    Node* parent = nodes[end - 1]->Parent();
    size_t first = end;
    while (first > 0 && nodes[first - 1]->Parent() == parent) --first;
    const std::vector<Node*> group = WithBranches({nodes.begin() + first, nodes.begin() + end});
    MoveNodes(group, Place::After, parent);
    KeepBranchesTogether(group, Place::After);
    UpdateNodeImage(parent);
    end = first;
  }
  return true;
}
