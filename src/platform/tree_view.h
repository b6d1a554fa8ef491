// Shows a tree of rows that somebody else owns, and tells what the user did to it.
#pragma once

#include <string>
#include <vector>

#include "base/state_mark.h"
#include "platform/control.h"

// One row as it is drawn. A row is named by its owner's pointer.
struct TreeRow {
  std::string text;
  int picture = -1;  // 0, 2 ... 70: what kind of node it is
  StateMark mark = StateMark::None;
  bool hasChildren = false;
  bool expanded = false;
  int level = 0;
};

class TreeRows {
 public:
  virtual ~TreeRows() = default;
  virtual const std::vector<void*>& Rows() = 0;  // those that no folded one hides
  virtual TreeRow Row(void* row) = 0;
  virtual void* SelectedRow() = 0;
  // What the user did.
  virtual void Select(void* row) = 0;
  virtual void SetExpanded(void* row, bool expanded) = 0;
  // The row whose title is being edited: an owner whose rows can die gives null once it is gone.
  virtual void Hold(void* row) { held_ = row; }
  virtual void* HeldRow() { return held_; }

 private:
  void* held_ = nullptr;
};

struct TreeDrop {
  void* row = nullptr;   // where it was dropped; null below the last row
  std::string fromView;  // the view it came from; empty for files
  std::vector<std::string> files;
  int movedRight = 0;  // pixels from the press to here
  Modifiers keys;
};

struct EditedRow {
  std::string text = {};
  size_t selected = std::string::npos;  // so much of it, from its start: what is typed takes the place
};

class TreeView : public Control {
 public:
  TreeView(std::string name, TreeRows& rows);
  ~TreeView() override;

  void RowsChanged();       // rows came, went or were folded; read again before the next paint
  void SelectionChanged();  // scrolls to the selected row
  void SelectedRowChanged();
  void* TopRow() const;
  void SetTopRow(void* row);
  size_t VisibleRowCount() const;  // that fit into the window
  void* RowAt(Point point) const;
  bool IsOnPicture(Point point) const;
  void SetPicturesShown(bool shown);
  void SetHotTrack(bool hot);
  void SetFont(std::string_view family, int points);

  // Updates nest; inside one nothing is painted, but every event fires.
  void BeginUpdate();
  void EndUpdate();

  // What dragging a row with the mouse does.
  void Drag(void* row, TreeView& target, void* targetRow, Modifiers keys, int movedRight = 0);

  // The title editor. Positions are bytes of the edited text. While it is open the tree does not count as focused,
  // but its keys still come to onKey first.
  void BeginEdit();  // on the selected row; asks onEditing for the text
  void EndEdit(bool commit);
  bool IsEditing() const;
  std::string EditText() const;
  void SetEditText(std::string_view text);
  size_t EditSelectionStart() const;
  size_t EditSelectionLength() const;
  void SelectEditText(size_t start, size_t length);

  std::function<EditedRow(void* row)> onEditing;                     // what the editor starts with
  std::function<void(void* row, const std::string& text)> onEdited;  // committed, by Enter or by leaving the row
  std::function<bool(void* row, Point)> onPress;                     // left button, before selecting; true: taken
  std::function<void(void* row)> onRowClick;                         // after selecting
  std::function<bool(void* row)> onRowDoubleClick;                   // true: taken
  std::function<bool(void* row)> onDragStart;                        // false: nothing to drag
  std::function<bool(const TreeDrop&)> onDragOver;
  std::function<void(const TreeDrop&)> onDrop;
  std::function<void()> onDragEnd;  // of its own row, wherever that went
};
