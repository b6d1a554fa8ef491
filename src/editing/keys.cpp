#include "editing/keys.h"

#include <utility>

#include "base/text.h"
#include "editing/add_nodes.h"
#include "editing/edit.h"
#include "editing/events.h"
#include "editing/move.h"
#include "editing/title_completion.h"
#include "editing/title_editor.h"
#include "outline/navigation.h"
#include "outline/node_text.h"
#include "outline/panes.h"
#include "outline/parts.h"
#include "platform/memo.h"
#include "platform/tree_view.h"
#include "settings/command.h"
#include "settings/menu_model.h"
#include "settings/option.h"
#include "settings/panels.h"
#include "settings/settings.h"

namespace {

struct Stroke {
  std::string_view key;  // without the modifiers
  bool ctrl = false, alt = false, shift = false;

  explicit Stroke(std::string_view text) : key(text) {
    const auto take = [&](std::string_view modifier) {
      const bool held = key.size() > modifier.size() && key.starts_with(modifier);
      if (held) key.remove_prefix(modifier.size());
      return held;
    };
    ctrl = take("Ctrl+");
    alt = take("Alt+");
    shift = take("Shift+");
  }
  bool Is(std::string_view name) const { return key == name; }
  bool Plain() const { return !ctrl && !alt && !shift; }
  bool Only(bool Stroke::*modifier) const { return this->*modifier && ctrl + alt + shift == 1; }
};

void Select(Node* node) {
  if (node) node->Owner().Select(node);
}

// Shift with an arrow, or Ctrl when the user prefers that, moves the node itself.
bool HandleMoveKey(Document& document, const Stroke& stroke, Node* node) {
  const bool ctrlMoves = option::CtrlArrowToMove;
  if (&document != &MainDocument() || !node->Parent()) return false;
  if (!stroke.Only(ctrlMoves ? &Stroke::ctrl : &Stroke::shift)) return false;
  if (stroke.Is("Left")) {
    Promote(document, {node});
  } else if (stroke.Is("Right")) {
    Demote(document, {{node}});
  } else if (ctrlMoves && (stroke.Is("Up") || stroke.Is("Down"))) {
    const TreeEdit edit(document, Reason::Moving);
    MoveOverStatement(node, stroke.Is("Up"));
  } else {
    return false;
  }
  return true;
}

// In a list entry or table cell.
bool IsInItemNode(const Node* node) {
  if (!node || !node->Parent()) return false;
  const std::string& name = node->Parent()->rec.name;
  return name.empty() || name == "_item" || EqualsNoCase(SplitAt(name, " ").before, "td");
}

// Alt with an arrow: the same place in the next row of a table, else the next sibling, else the first one next door.
Node* Neighbour(const Node* node, bool forward) {
  if (IsInItemNode(node)) {
    if (Node* same = forward ? GetSameIndexNodeInNextGroup(node) : GetSameIndexNodeInPrevGroup(node)) return same;
  }
  if (Node* sibling = forward ? node->NextSibling() : node->PrevSibling()) return sibling;
  const Node* parent = node->Parent();
  const Node* group = !parent ? nullptr : forward ? parent->NextSibling() : parent->PrevSibling();
  if (!group) return nullptr;
  return forward ? group->FirstChild() : group->LastChild();
}

void SetMarked(Node* node, bool marked) {
  node->mark = marked ? StateMark::Marked : StateMark::None;
  node->Owner().RowChanged(node);
}

// Beside the marks of the trees, one node can be kept in sight while its text is edited.
void ToggleEditingNode(Node* selected) {
  static NodeRef editing;
  if (editing) {
    SetMarked(editing, false);
    editing = nullptr;
  } else if (selected->Parent()) {
    editing = selected;
    SetMarked(selected, true);
  }
}

// Ranges begin at the mark.
void ToggleMark(Document& document) {
  Node* selected = document.tree.Selected();
  if (!selected->Parent() || (PaneOf(document).view && PaneOf(document).view->IsEditing())) return;
  SetMark(document, document.marked ? nullptr : selected);
}

bool HandleCommonKey(Document& document, const Stroke& stroke) {
  Node* node = document.tree.Selected();
  if (stroke.Is("Esc")) {
    if (stroke.shift) {
      ToggleEditingNode(node);
    } else {
      ToggleMark(document);
    }
    return true;
  }
  if (HandleMoveKey(document, stroke, node)) return true;
  if (!stroke.Is("Up") && !stroke.Is("Down")) return false;
  const bool forward = stroke.Is("Down");
  if (stroke.Only(&Stroke::ctrl)) {
    Select(forward ? GetNextNodeAtSameLevel(node) : GetPrevNodeAtSameLevel(node));
  } else if (stroke.Only(&Stroke::shift)) {
    Select(forward ? node->Next() : node->Prev());
  } else if (stroke.Only(&Stroke::alt)) {
    Select(Neighbour(node, forward));
  } else {
    return false;
  }
  return true;
}

// A new node whose title nobody wanted to type is none.
bool LeaveEditor(Document& document) {
  Node* node = document.tree.Selected();
  Node* before = node->PrevSibling() ? node->PrevSibling() : node->Parent();
  LeaveTitle(document);
  if (!before || !WaitsForTitle(node)) return true;
  const bool isSaved = IsSavedBut(document);
  {
    const TreeEdit edit(document, Reason::Deleting);
    document.tree.Select(before);
    EraseNode(node);
  }
  if (isSaved) document.SetModified(false);
  return true;
}

// Without the diagram a new node is typed where it stands; beside it, the text has a panel of its own.
void AddNode(Document& document, const Stroke& stroke) {
  const bool below = stroke.shift || (stroke.ctrl && Settings.inTreeViewMode);
  const Place place = stroke.shift && stroke.ctrl && Settings.inTreeViewMode ? Place::Before
                      : below                                                ? Place::LastChild
                                                                             : Place::After;
  if (stroke.ctrl && !Settings.inTreeViewMode) return AddTextNode(document, place);
  AddAndEdit(document, place, stroke.alt ? " (out)" : "");
}

bool CompletesTitle(Document& document, const Stroke& stroke) {
  if (!stroke.Is("Space") || !(stroke.Only(&Stroke::ctrl) || stroke.Only(&Stroke::shift))) return false;
  CompleteTreeTitle(document, stroke.shift);
  return true;
}

bool HandleMainKey(Document& document, const Stroke& stroke) {
  if (stroke.Is("Enter")) {
    if (option::EnterToMove) {
      Select(document.tree.Selected()->Next());
    } else {
      AddNode(document, stroke);
    }
    return true;
  }
  if (stroke.ctrl && (stroke.Is("PageUp") || stroke.Is("PageDown"))) {
    const bool up = stroke.Is("PageUp");
    if (const TabPage* slot = FindTextPage(ActivePage()); slot && slot->memo) {
      Memo& memo = *slot->memo;
      const size_t page = memo.VisibleLineCount(), top = memo.FirstVisibleLine();
      memo.ScrollToLine(up ? top - std::min(top, page) : std::min(top + page, memo.LineCount() - 1));
    } else {
      RunItem(up ? "GoForwardButton" : "GoBackOfThePageButton");
      PaneOf(document).view->Focus();
    }
    return true;
  }
  return CompletesTitle(document, stroke) || HandleCommonKey(document, stroke) || stroke.Is("Backspace") ||
         stroke.Is("Space");
}

bool HandleEditorKey(Document& document, const Stroke& stroke) {
  if (stroke.Is("Esc") && stroke.Plain()) return LeaveEditor(document);
  if (stroke.Is("Enter") && !stroke.Plain()) {  // the title is done, and the next one begins
    PaneOf(document).view->EndEdit(true);
    return HandleMainKey(document, stroke);
  }
  if (stroke.Is("Space") && stroke.ctrl && stroke.shift && !stroke.alt) {
    NameAfterPage(document);
    return true;
  }
  const std::string before = PaneOf(document).view->EditText();
  if (CompletesTitle(document, stroke)) {  // with nothing to complete, Shift is held for the next capital
    return stroke.ctrl || PaneOf(document).view->EditText() != before;
  }
  const bool up = stroke.Is("Up");
  if (!up && !stroke.Is("Down")) return false;
  const Node* node = document.tree.Selected();
  const Node* beside = up ? node->PrevSibling() : node;
  EditNeighbour(document, !up, !stroke.Plain() || (beside && !beside->expanded));
  return true;
}

// The last node of the play list whose text is this letter.
Node* FindMediaByLetter(const Tree& tree, std::string_view letter) {
  Node* found = nullptr;
  for (Node* node = tree.Root()->Next(); node; node = node->Next()) {
    if (IsPictureOrMediaPartNode(node) && GetNodeBodyText(node) == letter) found = node;
  }
  return found;
}

bool HandlePlayListKey(Document& document, const Stroke& stroke) {
  if (stroke.key.size() == 1 && stroke.key[0] >= 'A' && stroke.key[0] <= 'Z' && !stroke.ctrl && !stroke.alt) {
    Node* node = FindMediaByLetter(document.tree, LowerCase(stroke.key));
    if (node && node == document.tree.Selected()) {
      OpenNodeTarget(document, node);
    } else {
      Select(node);
    }
    return true;
  }
  if (!stroke.Is("Space") || !stroke.Plain()) return HandleCommonKey(document, stroke);
  Node* root = document.tree.Root();
  Node* first = root->FirstChild() ? root->FirstChild()->FirstChild() : nullptr;
  Select(document.tree.Selected() == root && first ? first : root);
  return true;
}

// Nothing stands beside the root: the keys that add a node there add it below.
bool AddBelowRoot(std::string_view key) {
  constexpr std::pair<const char*, const char*> kItems[] = {{"AddTrunk", "InsertTrunkChild"},
                                                            {"AddLeaf", "InsertLeafChild"}};
  for (const auto& [beside, below] : kItems) {
    if (FindItem(beside)->key == key) return RunItem(below);
  }
  return false;
}

// What Enter does with its modifiers, from the menu.
void HandleTreeKeyDown(Command& command) {
  Document& document = FocusedDocument();
  if (IsEditingTitle(document)) return;
  if (command.variant == "text") return AddTextNode(document, Place::After);
  if (command.variant == "before") return AddAndEdit(document, Place::Before, "");
  AddNode(document, Stroke(command.variant));
}
const CommandEntry handleTreeKeyDown{"HandleTreeKeyDown", HandleTreeKeyDown};

void SetTreeMark(Command& command) {
  Document& document = FocusedDocument();
  if (command.variant == "editing") {
    ToggleEditingNode(document.tree.Selected());
  } else {
    ToggleMark(document);
  }
}
const CommandEntry setTreeMark{"SetTreeMark", SetTreeMark};

}  // namespace

void EditNeighbour(Document& document, bool forward, bool amongSiblings) {
  const Node* selected = document.tree.Selected();
  Node* node = forward                                    ? (amongSiblings ? selected->NextOutside() : selected->Next())
               : amongSiblings && selected->PrevSibling() ? selected->PrevSibling()
                                                          : selected->Prev();
  if (!node || !node->Parent()) return;
  TreeView& view = *PaneOf(document).view;
  const size_t start = view.EditSelectionStart(), length = view.EditSelectionLength();
  EditTitle(document, node, start);
  if (view.EditText().size() >= start) view.SelectEditText(start, length);
}

bool HandleTreeKey(Document& document, const KeyPress& press) {
  const Stroke stroke(press.key);
  if (PaneOf(document).view->IsEditing()) return &document == &MainDocument() && HandleEditorKey(document, stroke);
  if (&document == &MainDocument()) {
    return (!document.tree.Selected()->Parent() && AddBelowRoot(press.key)) || HandleMainKey(document, stroke);
  }
  if (&document == &WorkDocument()) return HandlePlayListKey(document, stroke);
  if (!stroke.Is("Enter")) return HandleCommonKey(document, stroke);
  OpenNodeTarget(document, document.tree.Selected());
  return true;
}
