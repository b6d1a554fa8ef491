// The commands that ask for a new node with the node input dialog.
#include <algorithm>

#include "base/at_start.h"
#include "base/block_words.h"
#include "base/languages.h"
#include "base/text.h"
#include "document/higher_folders.h"
#include "editing/add_nodes.h"
#include "editing/class_rows.h"
#include "editing/edit.h"
#include "editing/events.h"
#include "editing/move.h"
#include "editing/program/completion_entries.h"
#include "editing/title_completion.h"
#include "editing/title_editor.h"
#include "entry/dialog/item_dialog.h"
#include "entry/rows/verbatim.h"
#include "entry/typed/item_templates.h"
#include "entry/typed/remembered_lines.h"
#include "entry/typed/source_line_entry.h"
#include "outline/completion.h"
#include "outline/node_kinds.h"
#include "outline/node_language.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/panes.h"
#include "outline/parts.h"
#include "outline/shown_rows.h"
#include "outline/title.h"
#include "platform/tree_view.h"
#include "settings/command.h"
#include "srcgen/whole_statement.h"

static EntryRequest RequestFor(Node* selected, EntryMode mode, bool leaf) {
  StandInBlockOf(selected);
  const bool isNext = WasJustTyped(selected) && selected->awaits != Awaits::Block;
  const bool takesNext = mode == EntryMode::AddChild && !leaf && (isNext || IsUnfinished(selected));
  const LinePlace place = mode == EntryMode::Add || takesNext ? PlaceBehind(selected)
                          : mode == EntryMode::AddChild       ? LinePlace{Place::LastChild, selected}
                                                              : LinePlace{Place::Before, selected};
  EntryRequest request{.mode = mode, .node = selected, .place = place};
  request.language = place.IsBelow() ? LanguageBelow(place.anchor) : GetNodeLanguage(place.anchor);
  if (leaf) request.state.SetKind(nkOut);
  request.state.isCall = !IsDeclaredBelow(place.Parent());
  return request;
}

namespace {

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
  const Completion completion = CompleteLastWord({.language = language, .line = member, .node = node, .expands = true});
  if (!completion.found) {
    EraseNode(node);
    document.tree.Select(selected);
    return false;
  }
  SetNodeTitle(node, completion.text + " ()");
  document.tree.Select(node);
  return true;
}

// Where something is added: at its place, and likewise at the nodes that the mark names with the selected one. Siblings
// of that get the same child, but nothing beside them.
std::vector<LinePlace> PlacesFor(Document& document, LinePlace at, Place where, const EntryAnswer& answer) {
  // Who goes on typing has forgotten the mark. What ends or branches a block is the business of that one alone.
  const std::string& line = answer.item.text;
  const bool isOfBlock = !IsTitle(answer.form) && (answer.form == TypedForm::EndOfBlock || line.starts_with('}') ||
                                                   IsBranchWord(FirstWordOf(line), LanguageOfLine(at)));
  static NodeRef forgotten;
  if (isOfBlock || WasJustTyped(document.tree.Selected())) forgotten = document.marked;
  if (document.marked == forgotten) return {at};
  const bool isBelow = where == Place::LastChild && at.IsBelow();
  const bool isMarked = MarkFits(document, Shape::Counterparts) || (isBelow && MarkFits(document, Shape::Siblings));
  if (!isMarked) return {at};
  if (!isBelow && where == Place::LastChild) where = Place::After;
  std::vector<LinePlace> places;
  for (Node* node : TakeOperand(document, {Shape::Siblings, Shape::Counterparts}).nodes)
    places.push_back(node == document.tree.Selected() ? at : LinePlace{where, node});
  return places;
}

// What was typed as one of several copies: "%d" in its name becomes its number, but not that of printf("%d").
TypedText Numbered(TypedText typed, size_t number, size_t count) {
  if (count == 1) return typed;
  std::string& text = typed.item.text;
  const size_t name = IsTitle(typed.form) ? SplitNodeLine(text).title.size() : text.find_first_of("\"'(=");
  text.replace(0, name, ReplaceAll(text.substr(0, name), "%d", std::to_string(number)));
  return typed;
}

// Enters what was confirmed at each of the targets, with the number of each in place of "%d". Returns the first.
EnteredLine EnterAnswer(const EntryAnswer& answer, const std::vector<LinePlace>& places) {
  EnteredLine first;
  for (size_t i = 0; i < places.size(); ++i) {
    const LinePlace at = places[i];
    const NodeRef anchor = at.anchor;  // the line can show that those around it are another row
    const EnteredLine entered = EnterTyped(Numbered(answer, i + 1, places.size()), at);
    if (Node* const parent = anchor ? anchor.Get() : entered.node->Parent(); at.IsBelow() && parent)
      parent->Owner().Expand(parent);
    if (!first.node) first = entered;
  }
  return first;
}

// Enters it there and at each node that the mark names too, and selects the row behind which typing goes on.
EnteredLine AddAnswer(Document& document, const EntryAnswer& answer, const EntryRequest& request, Node* selected) {
  const Place where = request.mode == EntryMode::Add        ? Place::After
                      : request.mode == EntryMode::AddChild ? Place::LastChild
                                                            : Place::Before;
  const LinePlace at = PlaceOfTyped(answer, request.place, where, selected);
  const NodeRef spare = SpareRowAt(at);
  const std::vector<LinePlace> places = PlacesFor(document, at, where, answer);
  // What a note of a text holds is taken apart as its language reads it.
  std::optional<ScopedReading> note;
  if (IsTextLanguage(document.language) && AncestorWhere(at.Parent(), FindLanguageNote))
    note.emplace(document.tree, LanguageOfLine(at));
  const TreeEdit edit(document, Reason::Inserting);
  const bool isPage = IsTitle(answer.form) && ParseTitle(GetTitleHead(answer.item.text)).rec.signs & nsStatic;
  if (isPage) KeepLinksTo({document.tree.Root()});  // it can take the name of one that stands behind it
  if (request.mode == EntryMode::AddChild) ExpectRowsBelow(selected, answer.item.text);
  const EnteredLine added = EnterAnswer(answer, places);
  if (request.mode == EntryMode::Insert) KeepBranchesTogether({added.node}, Place::Before);
  DropSpareRow(spare);
  Node* const next = NextInTurn(added.node->FirstChild());  // a parameter
  document.tree.Select(next ? next : IsTitle(answer.form) ? added.node : added.last);
  return added;
}

// Asks for a new node beside or below the selected one.
void AddItems(Document& document, EntryMode mode, bool isLeaf) {
  NodeRef selected = document.tree.Selected();
  // An input that only stands for the function's own value has no children.
  if (mode == EntryMode::AddChild && selected->Parent() && IsSpareSignInNode(selected)) selected = selected->Parent();
  const EntryRequest request = RequestFor(selected, selected->Parent() ? mode : EntryMode::AddChild, isLeaf);
  const LinePlace at = request.place;
  const NodeRef anchor = at.anchor;
  const std::optional<EntryAnswer> answer = ItemDialog(request).Run();
  if (!answer || !selected || !anchor) return;
  const std::string& text = answer->item.text;
  const EntryState& choice = answer->item.choice;
  if (text == "_uml") return AddItemWithTemplate(document, at.place, text);
  if (choice.closedWithModifier && !choice.leaf &&
      CompleteMember(document, at.place, at.anchor, text.substr(0, text.find(' ')), request.language))
    return;
  TypedAt typed(request.place);
  const EnteredLine added = AddAnswer(document, *answer, request, selected);
  typed.Remember({{text, choice.Kind(), choice.signs}}, document.tree.Selected());
  if (!answer->line.empty()) AwaitAsBehind(added.node, answer->line);
  if (!IsTitle(answer->form)) return GoOnTyping(document.tree);
  const Node* const row = added.node;
  const bool awaitsText = row->text.empty() && (IsTextBlockNode(row) || IsNoteNode(row) || row->rec.name == "_");
  if (!isLeaf && awaitsText) OpenTextPage(document);
}

void AddItemCommand(Command& command) {
  Document& document = FocusedDocument();
  if (command.variant == "trunk" && IsEditingTitle(document)) return PaneOf(document).view->SelectEditText(0, 0);
  if (&document != &MainDocument()) return;
  if (IsEditingTitle(document)) {
    if (command.variant == "leaf") SplitEditedNode(document);
    if (command.variant == "trunk-child") CompleteTreeTitle(document, command.shift);
    return;
  }
  const std::string_view variant = command.variant;  // "leaf-before"
  const EntryMode mode = variant.ends_with("-before")  ? EntryMode::Insert
                         : variant.ends_with("-child") ? EntryMode::AddChild
                                                       : EntryMode::Add;
  AddItems(document, mode, variant.starts_with("leaf"));
}
const CommandEntry addItemCommand{"AddItemCommand", AddItemCommand};

// --- Above nodes

std::vector<std::vector<Node*>> GroupsFor(Document& document, const Command& command, Node* selected) {
  if (command.variant == "each" || MarkFits(document, Shape::Counterparts))
    return EachWithBranches(TakeOperand(document, {Shape::Siblings, Shape::Counterparts}).nodes);
  if (MarkFits(document, Shape::Siblings)) return {WithBranches(TakeOperand(document).nodes)};
  return {command.variant == "node" ? WithBranches({selected}) : SiblingsFrom(selected)};
}

// The row that is to hold others: of a line of source the head of its block.
Node* EnterAround(const TypedText& typed, LinePlace at) {
  if (IsTitle(typed.form)) return EnterItem(at, typed.item);
  Node* const head = EnterHeadOfBlock(at, typed.item.text, typed.item.choice.signs);
  KeepNote(head, typed.item.keptBody);
  return head;
}

void AddParentNodes(Command& command) {
  Document& document = FocusedDocument();
  const NodeRef selected = document.tree.Selected();
  if (!selected->Parent() || IsEditingTitle(document)) return;
  const bool takesFollowing = command.variant != "node" && command.variant != "each";
  const EntryMode mode = takesFollowing ? EntryMode::AddParentOfFollowing : EntryMode::AddParent;
  const std::optional<EntryAnswer> answer = ItemDialog(RequestFor(selected, mode, false)).Run();
  if (!answer || !selected || !selected->Parent()) return;
  const bool isNote = answer->item.text.starts_with('_');  // which a branch can go into; no block takes an "else" alone
  const auto groups = GroupsFor(document, command, isNote ? selected.Get() : FirstBranchOf(selected));
  const bool isExtracted = command.variant == "promote";  // a line of source says what it says at its new place
  Node* first = nullptr;
  {
    const TreeEdit edit(document, Reason::Inserting);
    for (size_t i = 0; i < groups.size(); ++i) {
      LinePlace place{Place::Before, groups[i].front()};
      NoteRowsChange(place.Parent());
      const bool goesOut = isExtracted && !IsTitle(answer->form) && place.Parent()->Parent();
      if (goesOut) place = {Place::After, LastBranchOf(place.Parent())};
      const Node* const before = place.Before();
      Node* parent = EnterAround(Numbered(*answer, i + 1, groups.size()), place);
      MoveNodes(groups[i], Place::LastChild, parent);
      SetExpanded(parent, true);
      // Of several parents, "food, shelf", each stands below the one before it.
      for (Node* outer = parent->PrevSibling(); IsTitle(answer->form) && outer != before;
           outer = parent->PrevSibling()) {
        MoveNodes({parent}, Place::LastChild, outer);
        SetExpanded(outer, true);
        parent = outer;
      }
      if (!first) first = parent;
    }
    document.tree.Select(first);
  }
  if (isExtracted && IsTitle(answer->form)) Promote(document, {first});
}
const CommandEntry addParentNodes{"AddParentNodes", AddParentNodes};

}  // namespace

// The class or function into which selected rows are to move.
static NewTrunk AskForTrunk(bool isClass) {
  const Tree& tree = FocusedDocument().tree;
  const NodeRef selected = tree.Selected();
  if (!selected->Parent()) return {};
  EntryRequest request = RequestFor(selected, EntryMode::AddParent, false);
  request.state.SetKind(isClass ? nkClass : nkFunc);
  if (isClass) request.state.isCall = false;
  const std::optional<EntryAnswer> answer = ItemDialog(request).Run();
  // Another node can be selected by now.
  if (!answer || answer->item.text.empty() || selected != tree.Selected()) return {};
  const auto enter = [typed = *answer](Place place, Node* anchor) { return EnterAround(typed, {place, anchor}); };
  return {enter, !IsTitle(answer->form)};
}
static const AtStart asksForTrunk{[] { Higher().askForTrunk = AskForTrunk; }};
