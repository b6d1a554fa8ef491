// Editing commands work on a copy of a panel's text and selection. The panel takes what they changed as one step that
// can be undone, and Memo1 notes it as it notes typing.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "settings/panels.h"

struct Command;

struct PanelText {
  std::string text;
  size_t start = 0, length = 0;  // the selection
  TabPage* slot = nullptr;

  size_t End() const { return start + length; }
  std::string_view Selected() const { return std::string_view(text).substr(start, length); }
  bool AllSelected() const { return length == text.size(); }
  void PlaceCaret(size_t position) { start = position, length = 0; }
  // The caret stands behind the new text.
  void Replace(size_t from, size_t count, std::string_view by);

  size_t LineStart(size_t position) const;
  size_t LineEnd(size_t position) const;  // before its break
};

// Whole lines of a text, without the break behind the last one.
struct LineRange {
  size_t start = 0, end = 0;
  size_t Length() const { return end - start; }
};
LineRange SelectedLines(const PanelText& panel);      // those with an end of the selection in them, or the caret
LineRange SelectedTextLines(const PanelText& panel);  // not the one at whose very start the selection ends
LineRange AllLines(const PanelText& panel);           // a break at the end of the text opens no further line

std::vector<std::string> LinesOf(const PanelText& panel, LineRange range);  // at least one
// Puts these lines in their place. The caret goes behind the last one that changed.
void ReplaceLines(PanelText& panel, LineRange range, const std::vector<std::string>& lines);

// The panel of the page shown, unless its text can't be changed. Its function returns false to leave it alone.
using PanelEdit = bool (*)(PanelText& panel, Command& command);
void EditActivePanel(PanelEdit edit, Command& command);

// Registers an edit as a command: {"ToCommentClick", Edits<ToComment>}.
template <PanelEdit edit>
void Edits(Command& command) {
  EditActivePanel(edit, command);
}

PanelText TextOf(TabPage& slot);
void ShowIn(Memo& memo, const PanelText& panel);

// A second clipboard that only the program's text panels share. It outlives a run.
std::string& LocalClipboard();
