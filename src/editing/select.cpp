// The commands that move the selection: by the shape of the tree, and to nodes of the same name.
#include <algorithm>
#include <functional>
#include <iterator>
#include <string>
#include <string_view>

#include "base/language_facts.h"
#include "base/text.h"
#include "editing/edit.h"
#include "editing/events.h"
#include "editing/keys.h"
#include "editing/program/derived_class.h"
#include "editing/search/typed_pattern.h"
#include "editing/title_completion.h"
#include "editing/title_editor.h"
#include "outline/names.h"
#include "outline/node_kinds.h"
#include "outline/panes.h"
#include "platform/memo.h"
#include "platform/messages.h"
#include "platform/tree_view.h"
#include "settings/command.h"
#include "settings/panels.h"

namespace {

void SelectAtTop(Document& document, Node* node) {
  if (!node) return;
  document.tree.Select(node);
  if (PaneOf(document).view) PaneOf(document).view->SetTopRow(node);
}

// --- By the shape of the tree

Node* HeadOfLevel(Node* node, int level) {
  if (node->Level() <= level) return node->PrevSibling();
  while (node->Level() > level) node = node->Parent();
  return node;
}
Node* NextOfLevel(Node* node, int level) {
  while (node->Level() > level) node = node->Parent();
  return node->NextSibling();
}

// From sibling to sibling while they hold something, else past the parent.
Node* NextTrunk(Node* node) {
  if (node->HasChildren() && node->NextSibling()) return node->NextSibling();
  return node->Parent() ? node->Parent()->NextSibling() : nullptr;
}
Node* PreviousTrunk(Node* node) {
  Node* previous = node->PrevSibling();
  return previous && previous->HasChildren() ? previous : node->Parent();
}

// Where the data was used before.
Node* PreviousData(Node* node) {
  if (!IsDataNode(node)) return nullptr;
  Node* previous = node->Prev();
  while (previous && !(IsDataNode(previous) && previous->rec.name == node->rec.name)) previous = previous->Prev();
  return previous;
}

struct Step {
  std::string_view variant;
  Node* (*target)(Node*);
};
constexpr Step kSteps[] = {
    {"root", [](Node* node) { return node->Owner().Root(); }},
    {"first-sibling", [](Node* node) { return node->Parent() ? node->Parent()->FirstChild() : nullptr; }},
    {"last-sibling", [](Node* node) { return node->Parent() ? node->Parent()->LastChild() : nullptr; }},
    {"last-child", [](Node* node) { return node->LastChild(); }},
    {"previous-at-1", [](Node* node) { return HeadOfLevel(node, 1); }},
    {"next-at-1", [](Node* node) { return NextOfLevel(node, 1); }},
    {"previous-at-2", [](Node* node) { return HeadOfLevel(node, 2); }},
    {"next-at-2", [](Node* node) { return NextOfLevel(node, 2); }},
    {"parent", [](Node* node) { return node->Parent(); }},
    {"last", [](Node* node) { return node->Owner().Root()->LastDescendant(); }},
    {"next-trunk", NextTrunk},
    {"previous-trunk", PreviousTrunk},
    {"previous-data", PreviousData},
};

void SelectNodeShortcut(Command& command) {
  Document& document = FocusedDocument();
  if (IsEditingTitle(document)) {
    if (command.variant == "next-trunk") EditNeighbour(document, true);
    if (command.variant == "previous-trunk") EditNeighbour(document, false);
    if (command.variant == "parent") OfferNextName(document);
    return;
  }
  const auto* step = RowOf(kSteps, command);
  if (step) document.tree.Select(step->target(document.tree.Selected()));
}
const CommandEntry selectNodeShortcut{"SelectNodeShortcut", SelectNodeShortcut};

// --- Up and down, as far as the nodes are visible

void MoveEditorCaret(const Document& document, bool forward) {
  TreeView& view = *PaneOf(document).view;
  const std::string text = view.EditText();
  const size_t caret = view.EditSelectionStart();
  view.SelectEditText(forward ? caret + CharLength(text, caret) : PreviousChar(text, caret), 0);
}

void DownKeyCommand(Command& command) {
  Document& document = FocusedDocument();
  const bool reveals = command.variant == "reveal";
  if (IsEditingTitle(document)) return reveals ? MoveEditorCaret(document, true) : EditNeighbour(document, true);
  Node* selected = document.tree.Selected();
  Node* next = selected->Next();
  if (reveals && next && !next->IsVisible()) return document.tree.MakeVisible(next);
  while (next && !next->IsVisible()) next = next->NextOutside();
  document.tree.Select(next);
}
const CommandEntry downKeyCommand{"DownKeyCommand", DownKeyCommand};

void UpKeyCommand(Command& command) {
  Document& document = FocusedDocument();
  const bool folds = command.variant == "fold";
  if (IsEditingTitle(document)) return folds ? MoveEditorCaret(document, false) : EditNeighbour(document, false);
  Node* selected = document.tree.Selected();
  if (folds && selected->expanded && selected->HasChildren()) return document.tree.Collapse(selected);
  Node* previous = selected->Prev();
  while (previous && !previous->IsVisible()) previous = previous->Parent();
  document.tree.Select(previous);
}
const CommandEntry upKeyCommand{"UpKeyCommand", UpKeyCommand};

// --- Nodes of the same name

struct {
  std::string name;
  size_t index = 0;
} search;  // goes on in whichever tree has the focus then

// "Stack" of "Stack<T> () +": other rows say "Stack<Integer>".
std::string NameSoughtOf(const Node* node) {
  const bool isGeneric = IsClassNode(node) && node->rec.name.ends_with('>') && HasNamesInSource(GetTreeLanguage(node));
  return isGeneric ? PlainName(node) : node->rec.name;
}
bool IsNamed(const Node* node) {
  return node->rec.name == search.name || (IsClassNode(node) && NameSoughtOf(node) == search.name);
}
bool Defines(const Node* node) { return IsNamed(node) && node->HasChildren(); }
// A prototype has nothing but its arguments.
bool HasSteps(const Node* node) {
  return Defines(node) && !(IsFuncOrVirtualNode(node) && IsArgumentNode(node->LastChild()));
}
// The rows of a program use names in all that they say.
bool Uses(const Node* node) {
  const int language = GetTreeLanguage(node);
  if (IsNamed(node) || !HasNamesInSource(language) || IsKeywordName(search.name, language)) return IsNamed(node);
  return MentionsName(node, search.name, language) || MentionsName(node, search.name, language, NameRole::OfObject);
}

Node* Find(Node* from, bool forward, bool (*fits)(const Node*)) {
  while (from && !fits(from)) from = forward ? from->Next() : from->Prev();
  return from;
}

// Of the row itself, or else of the first that it uses and that is defined somewhere.
Node* FindDefinition(const Node* user) {
  const int language = GetTreeLanguage(user);
  Node* const first = user->Owner().At(1);
  std::vector<std::string> names = {NameSoughtOf(user)};
  if (HasNamesInSource(language)) std::ranges::copy(NamesOf(user), std::back_inserter(names));
  for (const std::string& name : names) {
    search.name = name;
    if (IsKeywordName(name, language)) continue;
    for (const auto& fits : {HasSteps, Defines}) {
      if (Node* found = Find(first, true, fits)) return found;
    }
  }
  search.name = user->rec.name;
  return nullptr;
}

void ShowFound(Document& document, Node* node) {
  ReportSearch(node);
  if (!node) return;
  search.index = document.tree.IndexOf(node);
  SelectAtTop(document, node);
}

void FindSameName(Command& command) {
  Document& document = FocusedDocument();
  Node* selected = document.tree.Selected();
  if (command.variant == "next" || command.variant == "previous") {
    const bool forward = command.variant == "next";
    if (search.name.empty() || document.tree.Count() < 2 || (!forward && search.index == 0)) return;
    return ShowFound(document, Find(document.tree.At(search.index + (forward ? 1 : -1)), forward, Uses));
  }
  search = {NameSoughtOf(selected), document.tree.IndexOf(selected)};
  if (command.variant == "later") return ShowFound(document, Find(selected->Next(), true, Uses));
  if (command.variant == "earlier") return ShowFound(document, Find(selected->Prev(), false, Uses));
  const bool isDefinition = command.variant == "definition";
  ShowFound(document, isDefinition ? FindDefinition(selected) : Find(document.tree.At(1), true, Uses));
}
const CommandEntry findSameName{"FindSameName", FindSameName};

// A definition takes the place of its first use. A use is no more than a name: what else a row says would be lost.
void MoveDefinition(Command&) {
  Document& document = FocusedDocument();
  Node* selected = document.tree.Selected();
  search.name = selected->rec.name;
  if (!Defines(selected) || IsKeywordName(search.name, GetTreeLanguage(selected))) return;
  Node* use = selected->NextSibling() ? Find(selected->NextSibling(), true, IsNamed) : nullptr;
  if (!use || use->HasChildren() || !use->text.empty()) return;
  {
    const TreeEdit edit(document, Reason::Moving);
    MoveNodes({selected}, Place::LastChild, use->Parent());
    EraseNode(use);
  }
  SelectAtTop(document, selected);
}
const CommandEntry moveDefinition{"MoveDefinition", MoveDefinition};

void CheckReferences(Command&) {
  Document& document = FocusedDocument();
  const WordIndex words(document.tree.Root());
  for (Node* child = document.tree.Root()->FirstChild(); child && child->NextSibling(); child = child->NextSibling()) {
    search.name = child->rec.name;
    const std::vector<Node*>& others = words.NodesWith(search.name);
    const size_t next = document.tree.IndexOf(child->NextSibling());
    const auto isLater = [&](const Node* node) { return document.tree.IndexOf(node) > next; };
    const auto found = std::find_if(std::ranges::partition_point(others, std::not_fn(isLater)), others.end(), Uses);
    if (found == others.end()) continue;
    Node* other = *found;
    if (!other->HasChildren()) document.tree.MakeVisible(other);
    document.tree.Select(child);
    return other->HasChildren()
               ? ShowMessageLang(search.name + " は定義されていました", search.name + " is already defined")
               : ShowMessageLang(search.name + " は参照されていました", search.name + " is already refered");
  }
}
const CommandEntry checkReferences{"CheckReferences", CheckReferences};

// --- Panels

void SelectText(Command&) {
  const Document& document = FocusedDocument();
  const TabPage* slot = PaneOf(document).text;
  if (!slot || !slot->memo) return;
  OpenTextPage(document);
  slot->memo->Select(0, slot->memo->Text().size());
}
const CommandEntry selectText{"SelectText", SelectText};

void SelectPanel(Command&) {
  if (Control* control = ControlOfPage(ActivePage())) control->Focus();
}
const CommandEntry selectPanel{"SelectPanel", SelectPanel};

void EditNodeName(Command&) {
  Document& document = FocusedDocument();
  if (IsEditingTitle(document)) return CutFromTitle(document, TitleCut::Selection);
  if (PaneOf(document).view && document.tree.Selected()->Parent()) PaneOf(document).view->BeginEdit();
}
const CommandEntry editNodeName{"EditNodeName", EditNodeName};

}  // namespace
