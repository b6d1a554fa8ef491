// The commands that ask for a new node with the node input dialog.
#include "entry/add_item.h"

#include <utility>

#include "base/keywords.h"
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
#include "entry/item_dialog_form.h"
#include "entry/template_commands.h"
#include "outline/completion.h"
#include "outline/create_node.h"
#include "outline/declarations.h"
#include "outline/function_values.h"
#include "outline/node_kinds.h"
#include "outline/node_language.h"
#include "outline/node_setters.h"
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
  request.state.isCall = !HoldsDeclarations(OwnerOfNew(selected, mode));
  return request;
}

EnteredItem ItemOf(const EntryAnswer& answer, size_t number, size_t count) {
  const std::string text = count > 1 ? ReplaceAll(answer.text, "%d", std::to_string(number)) : answer.text;
  return {.text = text,
          .choice = {answer.state.Kind(), answer.state.signs, answer.state.isCall, answer.isConverted,
                     answer.commaSeparates, answer.closedWithModifier},
          .parameters = answer.parameters,
          .statement = count > 1 ? "" : answer.statement};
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

constexpr KeywordSet kLabels{kwCase, kwDefault, kwWhen};
bool IsLabel(const Node* node) {
  constexpr KeywordSet kSwitches{kwCase, kwSwitch};
  if (!node || !node->Parent()) return false;
  const int language = GetNodeLanguage(node);
  return kLabels(ClassifyKeyword(node->rec.name, language)) &&
         kSwitches(ClassifyKeyword(node->Parent()->rec.name, language));
}

// "else" typed behind the last statement of an "if" ends that block. "} else" does so even when the selected node is a
// block that it could go on with.
Node* ContinuedBlock(Node* selected, const EntryAnswer& answer) {
  constexpr KeywordSet kBlocks{kwIf, kwElseIf, kwUnless, kwTry, kwCatch, kwExcept, kwRescue, kwBegin};
  const int language = GetNodeLanguage(selected);
  const Keyword word = ClassifyKeyword(answer.text.substr(0, answer.text.find(' ')), language);
  if (kLabels(word)) return IsLabel(selected->Parent()) ? selected->Parent() : selected;
  // "}).catch(e => {" ends the function before it.
  if (answer.endsBlock && answer.text.starts_with('.') && HoldsFunctionValue(selected->Parent())) {
    return selected->Parent();
  }
  if (!kContinuations(word)) return selected;
  const auto isBlock = [&](const Node* node) {
    return node && node->Parent() && kBlocks(ClassifyKeyword(node->rec.name, language));
  };
  Node* const parent = selected->Parent();
  const bool isOpen = !FindChild(selected, [](const Node* child) { return !IsArgumentLeafNode(child); });
  if (isBlock(selected) && (!answer.endsBlock || isOpen || !isBlock(parent))) return selected;
  const bool endsLabel = word == kwElse && IsLabel(parent);  // "case" with "when" and "else"
  return isBlock(parent) || endsLabel ? parent : selected;
}

// The next node is to stand behind this one.
void CloseBlock(Document& document, Node* block, const EntryAnswer& answer) {
  const std::string &postTest = answer.postTest, &name = answer.blockName;
  if (HoldsFunctionValue(block)) {
    SetTextBehindFunctionValue(block, answer.text);
    document.tree.Select(block);
    return;
  }
  if (IsLeafNode(block) && !block->HasChildren() && block->Parent()) block = block->Parent();
  // All labels end with their "switch", also the "else" behind a "when".
  if (IsLabel(block) || IsLabel(block->PrevSibling())) block = block->Parent();
  if (!block->Parent()) return;
  const bool isTypedef = block->text.starts_with("typedef");
  if (IsClassNode(block) && !name.empty() && !(isTypedef && block->rec.name == name)) {
    const TreeEdit edit(document, Reason::Inserting);
    if (isTypedef && block->rec.name == "_") {
      SetNodeTitle(block, name + std::string(NodeKindSuffixes[nkClass]));
    } else {
      block = CreateNode(Place::After, block, name + std::string(NodeKindSuffixes[isTypedef ? nkClass : nkOut]));
    }
  }
  if (!postTest.empty() && EqualsNoCase(block->rec.name, "do")) {
    const TreeEdit edit(document, Reason::Inserting);
    SetNodeHead(block, postTest);
  }
  document.tree.Select(block);
}

// An input that only stands for the function's own value has no children.
Node* NodeToAddTo(Node* selected, EntryMode mode) {
  const bool takesParent = mode == EntryMode::AddChild && IsSpareSignInNode(selected) && selected->Parent();
  return takesParent ? selected->Parent() : selected;
}

// Beside or below the selected node, and likewise for each node that the mark names with it.
void AddItems(Document& document, const AddItem& item) {
  const NodeRef selected = NodeToAddTo(document.tree.Selected(), item.mode);
  const bool isBelow = item.mode == EntryMode::AddChild || !selected->Parent();
  const Place place = isBelow ? Place::LastChild : item.place;
  const EntryMode mode = isBelow ? EntryMode::AddChild : item.mode;
  const EntryRequest request = RequestFor(selected, mode, item.leaf);
  const std::optional<EntryAnswer> answer = AskForItem(request);
  if (!answer || !selected) return;
  const NodeRef filledBlock = std::exchange(Entries().filledBlock, {});
  if (answer->closesBlock) {
    CloseBlock(document, isBelow || selected == filledBlock ? selected.Get() : selected->Parent(), *answer);
    return;
  }
  if (answer->text == "_uml") return AddItemWithTemplate(document, place, answer->text);
  if (answer->closedWithModifier && !answer->state.leaf &&
      CompleteMember(document, place, selected, answer->text.substr(0, answer->text.find(' ')), request.language)) {
    return;
  }

  std::vector<Node*> targets{item.place == Place::After && !isBelow ? ContinuedBlock(selected, *answer)
                                                                    : selected.Get()};
  if (isBelow && (MarkFits(document, Shape::Siblings) || MarkFits(document, Shape::Counterparts))) {
    targets = TakeOperand(document, {Shape::Siblings, Shape::Counterparts}).nodes;
  } else if (!isBelow && !MarkFits(document, Shape::Siblings) && MarkFits(document, Shape::Counterparts)) {
    targets = TakeOperand(document, {Shape::Counterparts}).nodes;
  }
  // What a note of a text holds is taken apart as its language reads it.
  std::optional<ScopedReading> note;
  const int spoken = LanguageOfLine(OwnerOfNew(selected, mode), request.language);
  if (IsTextLanguage(request.language) && spoken != request.language) note.emplace(document.tree, spoken);
  Node *first = nullptr, *last = nullptr;
  {
    const TreeEdit edit(document, Reason::Inserting);
    Node* const next = isBelow ? nullptr : place == Place::Before ? targets[0] : targets[0]->NextSibling();
    for (size_t i = 0; i < targets.size(); ++i) {
      Node* node =
          EnterLine(place, targets[i], ItemOf(*answer, i + 1, targets.size()), answer->rest, answer->state.opensBlock);
      if (isBelow) document.tree.Expand(targets[i]);
      if (first) continue;
      first = last = node;
      if (!answer->rest.empty()) last = next ? next->PrevSibling() : node->Parent()->LastChild();
    }
    // Data go on being added to the same parent, parameters wait for their types, and the next line follows all of
    // this.
    const bool isInTurn = answer->leavesParameters && first->HasChildren();
    EditInTurn(isInTurn);
    const bool staysAbove = isBelow && IsLeafNode(last) && !HoldsFunctionValue(last) && !HoldsList(last);
    if (staysAbove) Entries().filledBlock = selected;
    document.tree.Select(isInTurn ? first->FirstChild() : staysAbove ? selected.Get() : last);
  }
  if (!item.leaf && TakesItsText(first)) OpenTextPage(document);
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
      Node* parent = EnterLine(Place::Before, groups[i].front(), ItemOf(*answer, i + 1, groups.size()), answer->rest,
                               answer->state.opensBlock);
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
