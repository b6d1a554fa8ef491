// Moving the caret and the view of the panel shown, selecting and copying.
#include <algorithm>

#include "base/text.h"
#include "editing/clipboard.h"
#include "platform/memo.h"
#include "settings/command.h"
#include "text/panel_edit.h"

namespace {

using Move = void (*)(Memo&);
template <Move move>
void Moves(Command&) {
  if (const TabPage* slot = ActiveTextPage()) move(*slot->memo);
}

size_t LineOfCaret(const Memo& memo) { return memo.LineOf(memo.SelectionStart()); }

void Backward(Memo& memo) { memo.Select(PreviousChar(memo.Text(), memo.SelectionStart())); }

void Forward(Memo& memo) {
  const size_t caret = memo.SelectionStart();
  memo.Select(caret + CharLength(memo.Text(), caret));
}

void ToLineStart(Memo& memo) { memo.Select(memo.LineStart(LineOfCaret(memo))); }

void ToLineEnd(Memo& memo) {
  const size_t line = LineOfCaret(memo);
  memo.Select(memo.LineStart(line) + memo.Line(line).size());
}

// The column is a width: under a full-width character stand two others.
void ToLine(Memo& memo, size_t line) {
  const size_t caret = memo.SelectionStart(), start = memo.LineStart(LineOfCaret(memo));
  const size_t column = TextWidth(std::string_view(memo.Text()).substr(start, caret - start));
  memo.Select(memo.LineStart(line) + CutToWidth(memo.Line(line), column).size());
}

void LineUp(Memo& memo) {
  if (const size_t line = LineOfCaret(memo); line > 0) ToLine(memo, line - 1);
}

void LineDown(Memo& memo) {
  if (const size_t line = LineOfCaret(memo); line + 1 < memo.LineCount()) ToLine(memo, line + 1);
}

// A page shares one line with the next. Near an end of the text only the view moves.
void PageUp(Memo& memo) {
  const size_t page = memo.VisibleLineCount(), line = LineOfCaret(memo), first = memo.FirstVisibleLine();
  if (line > page) memo.Select(memo.LineStart(line - page + 1));
  memo.ScrollToLine(first - std::min(first, page - 1));
}

void PageDown(Memo& memo) {
  const size_t page = memo.VisibleLineCount(), line = LineOfCaret(memo), first = memo.FirstVisibleLine();
  if (line + page < memo.LineCount()) memo.Select(memo.LineStart(line + page - 1));
  memo.ScrollToLine(std::min(first + page - 1, memo.LineCount() - 1));
}

void SelectLine(Memo& memo, size_t line) {
  memo.Focus();
  memo.Select(memo.LineStart(line), memo.Line(line).size());
}

// A selection that ends at the start of a line does not reach into it.
void ToLastSelectedLine(Memo& memo) {
  const size_t start = memo.SelectionStart(), length = memo.SelectionLength();
  SelectLine(memo, memo.LineOf(start + length - (length > 0)));
}

void SelectAll(Memo& memo) {
  memo.Focus();
  memo.Select(0, memo.Text().size());
}

const CommandEntry moves[] = {
    {"MoveCaretBackward", Moves<Backward>},
    {"MoveCaretForward", Moves<Forward>},
    {"MoveCaretToLineStart", Moves<ToLineStart>},
    {"MoveCaretToLineEnd", Moves<ToLineEnd>},
    {"MoveCaretLineUp", Moves<LineUp>},
    {"MoveCaretLineDown", Moves<LineDown>},
    {"MoveCaretPageUp", Moves<PageUp>},
    {"MoveCaretPageDown", Moves<PageDown>},
    {"MoveCaretToFirstLine", Moves<[](Memo& memo) { memo.Select(0); }>},
    {"MoveCaretToLastLine", Moves<[](Memo& memo) { memo.Select(memo.LineStart(memo.LineCount() - 1)); }>},
    {"MoveCaretToFirstSelectedLine", Moves<[](Memo& memo) { SelectLine(memo, LineOfCaret(memo)); }>},
    {"MoveCaretToLastSelectedLine", Moves<ToLastSelectedLine>},
    {"SelectWholeText", Moves<SelectAll>},
    {"UndoInMemo", Moves<[](Memo& memo) { memo.Undo(); }>},
};

void CopySelectedText(Command& command) {
  const TabPage* slot = ActiveTextPage();
  if (!slot) return;
  const std::string text = slot->memo->SelectedText();
  if (text.empty()) return;
  if (command.variant == "local") {
    LocalClipboard() = text;
  } else {
    CopyWords(text);
  }
}
const CommandEntry copySelectedText{"CopySelectedText", CopySelectedText};

}  // namespace
