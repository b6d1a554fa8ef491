// The commands that ask for a new node with the node input dialog.
#include "entry/add_item.h"

#include <utility>

#include "base/keywords.h"
#include "base/languages.h"
#include "base/source_tokens.h"
#include "base/text.h"
#include "document/openers.h"
#include "editing/add_nodes.h"
#include "editing/edit.h"
#include "editing/events.h"
#include "editing/move.h"
#include "editing/program/completion_entries.h"
#include "editing/program/operand.h"
#include "editing/title_completion.h"
#include "editing/title_editor.h"
#include "entry/block_ends.h"
#include "entry/conversion/scan.h"
#include "entry/item_dialog_form.h"
#include "entry/source_line_entry.h"
#include "entry/template_commands.h"
#include "outline/completion.h"
#include "outline/create_node.h"
#include "outline/declarations.h"
#include "outline/function_values.h"
#include "outline/node_kinds.h"
#include "outline/node_language.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/panes.h"
#include "outline/parts.h"
#include "outline/surroundings.h"
#include "outline/title.h"
#include "platform/tree_view.h"
#include "settings/command.h"

EntryRequest RequestFor(Node* selected, EntryMode mode, bool leaf) {
  const bool isBelow = mode == EntryMode::AddChild;
  EntryRequest request{.mode = mode, .selected = selected, .language = GetNodeLanguage(selected, isBelow)};
  if (leaf) request.state.MakeLeaf(nkOut);
  request.state.isCall = !HoldsDeclarations(OwnerOfLines(isBelow ? selected : selected->Parent()));
  return request;
}

EnteredItem ItemOf(const EntryAnswer& answer, size_t number, size_t count) {
  const std::string text = count > 1 ? ReplaceAll(answer.text, "%d", std::to_string(number)) : answer.text;
  return {.text = text,
          .choice = {answer.state.Kind(), answer.state.signs, answer.state.isCall, answer.isConverted,
                     answer.commaSeparates, answer.closedWithModifier},
          .parameters = answer.parameters,
          .statement = count > 1 ? "" : answer.line.statement};
}

namespace {

struct AddItem {
  std::string_view variant;
  EntryMode mode;
  bool leaf;
  Place place;
};
constexpr AddItem kAddItems[] = {
    {"trunk", EntryMode::Add, false, Place::After},
    {"leaf", EntryMode::Add, true, Place::After},
    {"trunk-before", EntryMode::Insert, false, Place::Before},
    {"leaf-before", EntryMode::Insert, true, Place::Before},
    {"trunk-child", EntryMode::AddChild, false, Place::LastChild},
    {"leaf-child", EntryMode::AddChild, true, Place::LastChild},
};

// With Ctrl or Shift "obj.me" asks the completion lists for the member, and for the nodes that it is made of.
bool CompleteMember(Document& document, Place place, Node* selected, std::string_view text, int language) {
  const std::string member(text.substr(std::min(text.find('.'), text.size())));
  if (member.empty()) return false;
  NodeRef node;
  {
    const TreeEdit edit(document, Reason::Inserting);
    node = CreateNode(place, selected, member + " ()");
  }
  if (ExpandCompletionEntry(document, node)) return true;
  const TreeEdit edit(document, Reason::Inserting);
  const CompletionRequest request{.language = language, .line = member, .node = node, .expands = true};
  const Completion completion = CompleteLastWord(request, Openers().findCompletion);
  if (!completion.found) {
    EraseNode(node);
    document.tree.Select(selected);
    return false;
  }
  SetNodeTitle(node, completion.text + " ()");
  document.tree.Select(node);
  return true;
}

bool TakesItsText(const Node* node) {
  return node->text.empty() && (IsTextBlockNode(node) || IsNoteNode(node) || node->rec.name == "_");
}

// An input that only stands for the function's own value has no children, nor has a text of a page or a line of Python
// that gives a value.
Node* NodeToAddTo(Node* selected, EntryMode mode) {
  const bool isText =
      IsMarkupLanguage(GetNodeLanguage(selected)) && IsTextBlockNode(selected) && !GetNodeBodyText(selected).empty();
  const bool isLine = IsPythonLanguage(GetNodeLanguage(selected)) && IsLeafNode(selected) && !selected->NextSibling() &&
                      IsBehindLast({Place::After, selected});
  const bool takesParent =
      mode == EntryMode::AddChild && selected->Parent() && (IsSpareSignInNode(selected) || isText || isLine);
  return takesParent ? selected->Parent() : selected;
}

// There a line shows that the block is over, or the user selects the block to go on behind it.
constexpr LanguageSet kGoesOnInBlock = IsCOrCppLanguage | IsJavaLanguage | IsJavaScriptLanguage | IsPhpLanguage |
                                       IsPerlLanguage | IsRubyLanguage | IsStyleSheetLanguage | IsPascalLanguage |
                                       IsBasicLanguage | IsPythonLanguage | IsVrmlLanguage |
                                       LanguageSet::Of(kLSL, kSQL);

// The node itself, or those that the mark names with it.
std::vector<Node*> TargetsOf(Document& document, Node* node, bool isBelow) {
  const bool areSiblings = MarkFits(document, Shape::Siblings);
  const bool areCounterparts = MarkFits(document, Shape::Counterparts);
  if (isBelow && (areSiblings || areCounterparts)) {
    return TakeOperand(document, {Shape::Siblings, Shape::Counterparts}).nodes;
  }
  if (!isBelow && !areSiblings && areCounterparts) return TakeOperand(document, {Shape::Counterparts}).nodes;
  return {node};
}

// The next line goes on behind the block.
void EnterEndOfBlock(Document& document, LinePlace at, const ConvertedLine& line) {
  const TreeEdit edit(document, Reason::Inserting);
  const EnteredLine entered = EnterSourceLine(at, line);
  document.tree.Select(entered.last);
  (entered.opensBlock ? Entries().filledBlock : Entries().endedBlock) = entered.last;  // "end.each do |x|" does both
  Entries().selectCount = document.tree.SelectCount();
}

struct AddedItem {
  Node *first = nullptr, *last = nullptr;  // at the first of the places
  bool opensBlock = false;
};

// At each of the targets, with the number of each in place of "%d".
AddedItem EnterAnswer(const EntryAnswer& answer, Place place, const std::vector<Node*>& targets, bool expands) {
  const bool isSource = !answer.line.typed.empty();
  AddedItem added;
  for (size_t i = 0; i < targets.size(); ++i) {
    const LinePlace at{place, targets[i]};
    const EnteredLine entered = !isSource ? EnterLine(at, ItemOf(answer, i + 1, targets.size()), answer.line)
                                : targets.size() > 1
                                    ? EnterSourceLine(at, ReplaceAll(answer.line.typed, "%d", std::to_string(i + 1)))
                                    : EnterSourceLine(at, answer.line);
    if (!isSource) NoteTypedLine(entered, answer.text);
    if (expands) entered.node->Owner().Expand(entered.node->Parent());
    if (added.first) continue;
    added = {entered.node, answer.line.entries.empty() && !isSource ? entered.node : entered.last, entered.opensBlock};
  }
  return added;
}

// Beside or below the selected node, and likewise for each node that the mark names with it.
void AddItems(Document& document, AddItem item) {
  const NodeRef ended = std::exchange(Entries().endedBlock, {});
  if (item.mode == EntryMode::AddChild && ended == document.tree.Selected() &&
      Entries().selectCount == document.tree.SelectCount()) {
    item.mode = EntryMode::Add, item.place = Place::After;
  }
  const NodeRef selected = NodeToAddTo(document.tree.Selected(), item.mode);
  const bool isBelow = item.mode == EntryMode::AddChild || !selected->Parent();
  const Place place = isBelow ? Place::LastChild : item.place;
  const EntryMode mode = isBelow ? EntryMode::AddChild : item.mode;
  const EntryRequest request = RequestFor(selected, mode, item.leaf);
  const std::optional<EntryAnswer> answer = AskForItem(request);
  if (!answer || !selected) return;
  const bool isSource = !answer->line.typed.empty();
  // A statement of Ruby and Basic can be one word, which looks like a title, and so can the first one in any block.
  const bool isLine = isSource || (IsRubyLanguage | IsBasicLanguage)(request.language) ||
                      OpensBlock(TokensOf(Last().lines, request.language).code, request.language);
  // "break" and "@Override" are lines behind others.
  const std::string_view word = TrimRight(answer->text);
  const bool isWord = scan::IsIdentifier(word.substr(word.starts_with('@')));
  const bool goesOnInBlock = place == Place::After && (isLine || isWord) && GoesOnInBlock(selected);
  const NodeRef filledBlock = std::exchange(Entries().filledBlock, {});
  if (answer->text == "_uml") return AddItemWithTemplate(document, place, answer->text);
  if (answer->closedWithModifier && !answer->state.leaf &&
      CompleteMember(document, place, selected, answer->text.substr(0, answer->text.find(' ')), request.language)) {
    return;
  }

  const bool isInBlock = isBelow || selected == filledBlock;
  const bool endsFilled = selected == filledBlock && answer->line.typed.starts_with('}');
  const bool isBeside = !isSource && place == Place::After && !goesOnInBlock;
  const std::vector<Node*> targets =
      TargetsOf(document, isBeside ? BlockBefore(selected, answer->text) : selected.Get(), isBelow);
  // What a note of a text holds is taken apart as its language reads it.
  std::optional<ScopedReading> note;
  Node* const holder = isBelow || goesOnInBlock ? selected.Get() : selected->Parent();
  const int spoken = LanguageOfLine(OwnerOfLines(holder), request.language);
  if (IsTextLanguage(request.language) && spoken != request.language) note.emplace(document.tree, spoken);
  if (answer->closesBlock)
    return EnterEndOfBlock(document, {isInBlock ? Place::LastChild : place, selected}, answer->line);
  AddedItem added;
  {
    const TreeEdit edit(document, Reason::Inserting);
    added = EnterAnswer(*answer, endsFilled || goesOnInBlock ? Place::LastChild : place, targets, isBelow);
    const auto& [first, last, opensBlock] = added;
    // Data go on being added to the same parent, parameters wait for their types, and the next line follows all of
    // this.
    const bool isInTurn = answer->leavesParameters && first->HasChildren();
    EditInTurn(isInTurn);
    // In Python the place of the selected line alone tells which block goes on.
    const bool isInside = (isBelow || goesOnInBlock) && last != selected;  // and doesn't end its line "f(a("
    const bool staysAbove = isInside && !(isSource && IsPythonLanguage(request.language)) && IsLeafNode(last) &&
                            !opensBlock && !HoldsFunctionValue(last) && !HoldsList(last);
    document.tree.Select(isInTurn ? first->FirstChild() : staysAbove ? last->Parent() : last);
    const bool hasEnd = (isLine || goesOnInBlock) && kGoesOnInBlock(spoken);
    if (staysAbove || (opensBlock && hasEnd)) {
      Entries().filledBlock = document.tree.Selected();
      Entries().selectCount = hasEnd ? document.tree.SelectCount() : 0;
    }
  }
  if (!item.leaf && !isSource && TakesItsText(added.first)) OpenTextPage(document);
}

void AddItemCommand(Command& command) {
  Document& document = FocusedDocument();
  if (&document != &MainDocument()) return;
  if (IsEditingTitle(document)) {
    if (command.variant == "leaf") SplitEditedNode(document);
    if (command.variant == "trunk") PaneOf(document).view->SelectEditText(0, 0);
    if (command.variant == "trunk-child") CompleteTreeTitle(document, command.shift);
    return;
  }
  if (const auto* row = RowOf(kAddItems, command)) AddItems(document, *row);
}
const CommandEntry addItemCommand{"AddItemCommand", AddItemCommand};

// --- Above nodes

std::vector<std::vector<Node*>> EachAlone(const std::vector<Node*>& nodes) {
  std::vector<std::vector<Node*>> groups;
  for (Node* node : nodes) groups.push_back({node});
  return groups;
}

std::vector<std::vector<Node*>> GroupsFor(Document& document, const Command& command) {
  if (command.variant == "each") return EachAlone(TakeOperand(document, {Shape::Siblings, Shape::Counterparts}).nodes);
  if (MarkFits(document, Shape::Siblings)) return {TakeOperand(document).nodes};
  if (MarkFits(document, Shape::Counterparts)) return EachAlone(TakeOperand(document, {Shape::Counterparts}).nodes);
  const bool alone = command.variant == "node";
  Node* selected = document.tree.Selected();
  return {alone ? std::vector{selected} : SiblingsFrom(selected)};
}

void AddParentNodes(Command& command) {
  Document& document = FocusedDocument();
  const NodeRef selected = document.tree.Selected();
  if (!selected->Parent() || IsEditingTitle(document)) return;
  const bool takesFollowing = command.variant != "node" && command.variant != "each";
  const EntryMode mode = takesFollowing ? EntryMode::AddParentOfFollowing : EntryMode::AddParent;
  const std::optional<EntryAnswer> answer = AskForItem(RequestFor(selected, mode, false));
  if (!answer || answer->closesBlock || !selected || !selected->Parent()) return;
  const auto groups = GroupsFor(document, command);
  Node* first = nullptr;
  {
    const TreeEdit edit(document, Reason::Inserting);
    for (size_t i = 0; i < groups.size(); ++i) {
      const LinePlace place{Place::Before, groups[i].front()};
      Node* parent = answer->line.typed.empty()
                         ? EnterItem(place.place, place.anchor, ItemOf(*answer, i + 1, groups.size()))
                         : EnterHeadOfBlock(place, answer->line);
      MoveNodes(groups[i], Place::LastChild, parent);
      parent->expanded = true;
      if (!first) first = parent;
    }
    document.tree.Select(first);
  }
  if (command.variant == "promote") Promote(document, {first});
}
const CommandEntry addParentNodes{"AddParentNodes", AddParentNodes};

}  // namespace
