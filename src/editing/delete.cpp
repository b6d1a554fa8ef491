#include "editing/delete.h"

#include <algorithm>
#include <unordered_set>

#include "base/text_fields.h"
#include "document/revision_header.h"
#include "document/save.h"
#include "editing/clipboard.h"
#include "editing/edit.h"
#include "editing/search/tree_search.h"
#include "editing/sort.h"
#include "editing/title_editor.h"
#include "outline/file_names.h"
#include "outline/markup.h"
#include "outline/navigation.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/panes.h"
#include "outline/parts.h"
#include "platform/memo.h"
#include "platform/messages.h"
#include "settings/command.h"
#include "settings/panels.h"

namespace {

// Between the mark and the selection only what stands below the lower of them stays.
void DeleteLine(Document& document, const std::vector<Node*>& line, bool copy) {
  Node* upper = line.front();
  if (!upper->Parent()) return;  // its children would have no place
  const TreeEdit edit(document, Reason::Deleting);
  const std::vector<Node*> kept = SiblingsFrom(line.back()->FirstChild());
  MoveNodes(kept, Place::LastChild, upper->Parent());
  const std::vector<Node*> nodes = WithBranches({upper});
  if (copy) CopyNodes(nodes);
  if (!kept.empty()) document.tree.Select(kept.front());
  EraseNodes(nodes);
}

// --- Cut and delete

void DeleteNodeCommand(Command& command) {
  const bool isKey = command.variant == "key";
  Document& document = FocusedDocument();
  if (IsEditingTitle(document)) return CutFromTitle(document, isKey ? TitleCut::SelectionOnly : TitleCut::Selection);
  if (RunInTextPanel("ComItemDelete") || &document != &MainDocument()) return;
  DeleteOperand(document, isKey                          ? Deletion::Delete
                          : command.variant == "no-copy" ? Deletion::WithoutCopy
                                                         : Deletion::Cut);
  if (IsWordTree(document.fileName)) SaveDocument();
}
const CommandEntry deleteNodeCommand{"DeleteNodeCommand", DeleteNodeCommand};

// --- What has no use

// What has a branch that stays, stays with it.
void DeleteNodes(std::vector<Node*> nodes) {
  std::erase_if(nodes, [all = std::unordered_set<const Node*>(nodes.begin(), nodes.end())](Node* node) {
    return !std::ranges::all_of(WithBranches({node}), [&](const Node* each) { return all.contains(each); });
  });
  if (nodes.empty()) return;
  const TreeEdit edit(DocumentOf(nodes.front()), Reason::Deleting);
  EraseNodes(nodes);
}

void DeleteFoldedNodes(Command& command) {
  Node* selected = FocusedDocument().tree.Selected();
  std::vector<Node*> nodes;
  if (command.variant == "siblings") {
    if (selected->Parent()) nodes = SiblingsFrom(selected->Parent()->FirstChild());
    std::erase_if(nodes, [](const Node* node) { return node->expanded || !node->HasChildren(); });
    return DeleteNodes(nodes);
  }
  const Node* end = selected->NextOutside();
  for (Node* node = selected; node != end; node = node->expanded ? node->Next() : node->NextOutside()) {
    if (node->expanded) continue;
    const std::vector<Node*> hidden = SiblingsFrom(node->FirstChild());
    nodes.insert(nodes.end(), hidden.begin(), hidden.end());
  }
  DeleteNodes(nodes);
}
const CommandEntry deleteFoldedNodes{"DeleteFoldedNodes", DeleteFoldedNodes};

// What has a type keeps its ancestors.
void DeleteTypelessNodes(Command&) {
  Node* top = FocusedDocument().tree.Selected();
  std::unordered_set<const Node*> typeless;
  std::vector<Node*> nodes;
  for (Node* node = top->LastDescendant();; node = node->Prev()) {
    const auto stays = [&](const Node* child) { return !typeless.contains(child); };
    if (node->Parent() && GetNodeHeadText(node).empty() && !FindChild(node, stays)) typeless.insert(node);
    if (node == top) break;
  }
  const Node* end = top->NextOutside();
  for (Node* node = top; node != end;) {
    const bool goes = typeless.contains(node);
    if (goes) nodes.push_back(node);
    node = goes ? node->NextOutside() : node->Next();
  }
  DeleteNodes(nodes);
}
const CommandEntry deleteTypelessNodes{"DeleteTypelessNodes", DeleteTypelessNodes};

// Of a group without a name its last member stays; of a named node its last descendant, in its parent.
void DeleteExcludingLast(Command&) {
  Document& document = FocusedDocument();
  const std::vector<Node*> tops = TakeOperand(document).nodes;
  const TreeEdit edit(document, Reason::Deleting);
  for (Node* top : tops) {
    std::vector<Node*> children = SiblingsFrom(top->FirstChild());
    if (children.empty()) continue;
    if (top->rec.name.empty()) {
      children.pop_back();
    } else {
      Node* last = top->LastDescendant();
      if (last == children.back() || !top->Parent() || !MoveNodes({last}, Place::LastChild, top->Parent())) continue;
    }
    EraseNodes(children);
  }
}
const CommandEntry deleteExcludingLast{"DeleteExcludingLast", DeleteExcludingLast};

void DeleteChildren(Command&) { DeleteNodes(SiblingsFrom(FocusedDocument().tree.Selected()->FirstChild())); }
const CommandEntry deleteChildren{"DeleteChildren", DeleteChildren};

void DeleteBrothers(Command&) {
  const NodeRef selected = FocusedDocument().tree.Selected();
  if (!ConfirmLoss("本当に兄弟を削除しますか?", "do you really delete brothers?")) return;
  if (!selected || !selected->Parent()) return;
  std::vector<Node*> others = SiblingsFrom(selected->Parent()->FirstChild());
  for (const Node* kept : WithBranches({selected})) std::erase(others, kept);
  DeleteNodes(others);
}
const CommandEntry deleteBrothers{"DeleteBrothers", DeleteBrothers};

void KeepOnlySelected(Command&) {
  Document& document = FocusedDocument();
  const NodeRef selected = document.tree.Selected();
  if (!ConfirmLoss("本当に親兄弟を削除しますか?", "do you really delete parent's brothers?")) return;
  if (!selected || !selected->Parent()) return;
  const TreeEdit edit(document, Reason::Deleting);
  const std::vector<Node*> kept = WithBranches({selected});
  MoveNodes(kept, Place::FirstChild, document.tree.Root());
  EraseNodes(SiblingsFrom(kept.back()->NextSibling()));
}
const CommandEntry keepOnlySelected{"KeepOnlySelected", KeepOnlySelected};

// Of a list of links, what leads to pages and worlds. What stands below the others moves up in their place.
void KeepPageLinkNodesOnly(Command&) {
  Document& document = FocusedDocument();
  const auto stays = [](const Node* node) {
    const std::string body = GetNodeBodyText(node);
    const bool isPage = IsHtmlFileName(body) || HasExtension(body, ".wrl");
    return isPage && !IsWrittenAsTag(node) && !IsImageFileName(node->rec.name);
  };
  const TreeEdit edit(document, Reason::Deleting);
  std::vector<Node*> others;
  for (Node* node = document.tree.Root()->LastDescendant(); node->Parent(); node = node->Prev()) {
    if (!stays(node)) others.push_back(node);
  }
  for (Node* node : others) LiftChildren(node);
  EraseNodes(others);
}
const CommandEntry keepPageLinkNodesOnly{"KeepPageLinkNodesOnly", KeepPageLinkNodesOnly};

// Of the program's own rows only texts can say something twice. No element is a title, and no row of a table loses a
// cell.
bool CanRepeat(const Node* node, bool byText) {
  if (node->HasChildren() || IsCell(node)) return false;
  return byText ? !IsOwnRow(node) || IsTextBlockNode(node)
                : !IsOwnRow(node) && !IsMarkupOfPage(node) && !IsStatement(node);
}

// Leaves that say the same as an earlier one; those without a text say nothing and stay.
void RemoveDuplicateLeaves(Document& document, Node* first, const Node* end, bool byText) {
  const ReadsLists lists(document);
  std::unordered_set<std::string> seen;
  std::vector<Node*> repeated;
  const bool isInSteps = HoldsSteps(first->Parent());  // somebody chose them
  const bool isProgram = !isInSteps && IsProgrammingLanguage(GetTreeLanguage(first));
  const auto after = [&](Node* node) {
    return !isInSteps && HoldsSteps(node) ? node->NextOutside() : NextSearched(node, {.styleSheets = true}, end);
  };
  for (Node* node = first; node != end; node = after(node)) {
    if (!CanRepeat(node, byText)) continue;
    std::string key = byText ? GetNodeBodyText(node) : node->rec.name;
    if (key.empty()) continue;
    // Another class may have a member that is called so, and another value makes another one.
    if (isProgram) key = node->title + node->text + std::to_string(document.tree.IndexOf(node->Parent()));
    if (seen.insert(key).second) continue;
    const bool saysMore = GoesOnWithTitle(node->NextSibling()) && !GoesOnWithTitle(node);  // in the rows behind it
    if (!saysMore) repeated.push_back(node);
  }
  for (Node* node : repeated) document.tree.Delete(node);
}

void UniqueChildren(Command& command) {
  Document& document = FocusedDocument();
  const Operand operand = TakeOperand(document);
  const TreeEdit edit(document, Reason::Deleting);
  Node* first = operand.nodes.front();
  const Node* end = operand.nodes.back()->NextOutside();
  if (operand.shape == Shape::One) first = NextSearched(first, {.styleSheets = true}, end);
  if (first != end) RemoveDuplicateLeaves(document, first, end, command.variant == "text");
}
const CommandEntry uniqueChildren{"UniqueChildren", UniqueChildren};

// --- Pieces of nodes

void DeleteTextElement(Command& command) {
  Document& document = FocusedDocument();
  const Node* selected = document.tree.Selected();
  if (!selected->Parent()) return;
  const TreeEdit edit(document, Reason::Replacing);
  for (Node* node : SiblingsFrom(selected->Parent()->FirstChild())) {
    const std::string body = GetNodeBodyText(node);
    if (body.empty()) continue;
    const TextPair lines = SplitAt(body, kLineMark);  // the menu offers what the first one says
    std::string kept = DeleteTabField(static_cast<size_t>(command.index - 1), lines.before);
    if (!kept.empty() && lines.found) kept += kLineMark;
    SetNodeBody(node, kept.append(lines.after));
  }
}
const CommandEntry deleteTextElement{"DeleteTextElement", DeleteTextElement};

struct PartItem {
  std::string_view variant;
  NodePart part;
};
constexpr PartItem kPartItems[] = {
    {"signs", NodePart::Attributes},
    {"type", NodePart::Type},
    {"text", NodePart::Text},
    {"type-and-text", NodePart::TypeAndText},
};

void DeleteNodeParts(Command& command) {
  const auto* row = RowOf(kPartItems, command);
  Document& document = FocusedDocument();
  const std::vector<Node*> nodes = TakeOperand(document).nodes;
  Node* first = nodes.front()->Parent() ? nodes.front() : nodes.front()->FirstChild();
  if (!row || !first) return;
  const TreeEdit edit(document, Reason::Replacing);
  NoteLoss(document.tree);
  KeepLinksTo(nodes);
  const Node* end = nodes.back()->NextOutside();
  for (Node* node = first; node != end;) {
    const bool isNote = IsNoteNode(node);
    if (!isNote) DeleteNodePart(node, row->part);
    node = isNote || (command.value == "visible" && !node->expanded) ? node->NextOutside() : node->Next();
  }
}
const CommandEntry deleteNodeParts{"DeleteNodeParts", DeleteNodeParts};

}  // namespace

bool MayGo(const Document& document, const Node* first, Deletion way) {
  if (first->Parent()) return true;
  if (HoldsHeaderAlone(document)) return false;
  return way == Deletion::Cut || ConfirmLoss("全てのﾉｰﾄﾞを削除しますか?", "Delete the whole outline?");
}

void DeleteOperand(Document& document, Deletion way) {
  const bool copy = way != Deletion::WithoutCopy;
  const Operand operand = TakeOperand(document, {Shape::Siblings, Shape::Line, Shape::Level});
  if (operand.shape == Shape::Line) return DeleteLine(document, operand.nodes, copy);

  const std::vector<Node*> nodes = WithBranches(operand.nodes);
  Node* first = nodes.front();
  if (!MayGo(document, first, way)) return;
  const TreeEdit edit(document, Reason::Deleting);
  if (copy) CopyNodes(nodes);
  EraseNodes(nodes);
  if (first == document.tree.Root()) SetNodeText(first, "");
  if (document.tree.Count() < 2) {
    if (Memo* source = SrcPanel().memo) source->Select(source->SelectionStart());
  }
}

void DeleteFollowingSamePositions(Document& document, bool toTheEnd) {
  Node* selected = document.tree.Selected();
  const Node* row = selected->Parent();
  if (!row) return;
  std::vector<Node*> nodes = toTheEnd ? SiblingsFrom(selected) : TakeOperand(document).nodes;
  const size_t from = GetContentSiblingIndex(nodes.front()), to = GetContentSiblingIndex(nodes.back());
  const bool isCell = row->rec.name == "td";  // these go on in the next line of the table
  while ((row = isCell ? GetNextNodeAtSameDepth(row) : row->NextSibling())) {
    Node *first = GetContentChild(row, from), *last = GetContentChild(row, to);
    if (!last || IsNoteNode(row)) continue;
    const std::vector<Node*> cells = SiblingsBetween(first, toTheEnd ? row->LastChild() : last);
    nodes.insert(nodes.end(), cells.begin(), cells.end());
  }
  const TreeEdit edit(document, Reason::Deleting);
  CopyNodes(nodes);
  EraseNodes(nodes);
}
