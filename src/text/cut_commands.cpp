#include "text/cut_commands.h"

#include <algorithm>

#include "base/regex.h"
#include "base/text.h"
#include "editing/clipboard.h"
#include "platform/memo.h"
#include "platform/window.h"
#include "settings/command.h"
#include "text/line_width.h"
#include "text/memo_files.h"

namespace {

// Joins the next line to this one when the caret stands at its end.
void DeleteNextChar(PanelText& panel) { panel.text.erase(panel.start, CharLength(panel.text, panel.start)); }

void DeleteLine(PanelText& panel, size_t start) {
  panel.text.erase(start, panel.LineEnd(start) + 1 - start);
  panel.PlaceCaret(std::min(start, panel.text.size()));
}

// With everything selected the panel begins anew, without its file.
void CutMemoSelection(Command& command) {
  TabPage* slot = ActiveTextPage();
  if (!slot || slot->memo->ReadOnly()) return;
  const std::string selected = slot->memo->SelectedText();
  if (CountChars(selected) > 1) CopyWords(selected);
  if (selected == slot->memo->Text()) return ClearMemo(*slot);
  EditActivePanel([](PanelText& panel, Command&) { return DeleteSelection(panel), true; }, command);
}

void KillToLineEnd(Command& command) {
  TabPage* slot = ActiveTextPage();
  if (!slot || slot->memo->ReadOnly()) return;
  if (slot->memo->SelectionLength() > 0) return CutMemoSelection(command);
  EditActivePanel(
      [](PanelText& panel, Command&) {
        const size_t end = panel.LineEnd(panel.start);
        const bool isWholeLine = panel.LineStart(panel.start) == panel.start;
        CopyWords(panel.text.substr(panel.start, end - panel.start) + (isWholeLine ? "\n" : ""));
        if (panel.start == end) {
          DeleteNextChar(panel);
        } else if (isWholeLine) {
          DeleteLine(panel, panel.start);
        } else {
          panel.text.erase(panel.start, end - panel.start);
        }
        return true;
      },
      command);
}

bool DeleteFollowingText(PanelText& panel, Command&) {
  CopyWords(panel.text.substr(panel.start));
  panel.text.resize(panel.start);
  panel.PlaceCaret(panel.start);
  return true;
}

bool DeleteBeforeText(PanelText& panel, Command&) {
  CopyWords(panel.text.substr(0, panel.start));
  panel.text.erase(0, panel.start);
  panel.PlaceCaret(0);
  return true;
}

bool DeleteExcludingSelected(PanelText& panel, Command&) {
  CopyWords(panel.text.substr(0, panel.start) + panel.text.substr(panel.End()));
  panel.text = std::string(panel.Selected());
  panel.start = 0;
  return true;
}

// The columns between both ends of the selection, on all of its lines.
bool DeleteRectangle(PanelText& panel, Command&) {
  if (panel.length == 0) return false;
  const auto columnOf = [&](size_t position) {
    const size_t line = panel.LineStart(position);
    return TextWidth(std::string_view(panel.text).substr(line, position - line));
  };
  const auto [left, right] = std::minmax({columnOf(panel.start), columnOf(panel.End())});
  const LineRange range = SelectedLines(panel);
  std::vector<std::string> lines = LinesOf(panel, range);
  for (std::string& line : lines) {
    const size_t from = CutToWidth(line, left).size();
    line.erase(from, CutToWidth(line, right).size() - from);
  }
  ReplaceLines(panel, range, lines);
  panel.PlaceCaret(range.start + CutToWidth(lines.front(), left).size());
  return true;
}

bool DeleteRightSpaces(PanelText& panel, Command&) {
  const LineRange range = panel.length > 0 ? SelectedLines(panel) : AllLines(panel);
  std::vector<std::string> lines = LinesOf(panel, range);
  for (std::string& line : lines) line.resize(TrimRight(line).size());
  ReplaceLines(panel, range, lines);
  return true;
}

// A text that is a page as a whole also loses the page's own line breaks.
bool DeleteTags(PanelText& panel, Command&) {
  static const Regex tag("<[^>]+>");
  const LineRange range = panel.length > 0 ? SelectedTextLines(panel) : AllLines(panel);
  std::string text = tag.ReplaceAll(std::string_view(panel.text).substr(range.start, range.Length()), "");
  if (panel.length == 0) text = ReflowLines(Lines(text));
  panel.text.replace(range.start, range.Length(), text);
  panel.PlaceCaret(std::min(panel.start, panel.text.size()));
  return true;
}

const CommandEntry commands[] = {
    {"CutMemoSelection", CutMemoSelection},
    {"KillToLineEnd", KillToLineEnd},
    {"DeleteFollowingText", Edits<DeleteFollowingText>},
    {"DeleteBeforeText", Edits<DeleteBeforeText>},
    {"DeleteExcludingSelected", Edits<DeleteExcludingSelected>},
    {"DeleteRectangle", Edits<DeleteRectangle>},
    {"DeleteRightSpaces", Edits<DeleteRightSpaces>},
    {"DeleteTags", Edits<DeleteTags>},
};

}  // namespace

void DeleteSelection(PanelText& panel, bool inserts) {
  if (panel.length == 0) return DeleteNextChar(panel);
  const size_t start = panel.start;
  const bool endsLine = panel.text[panel.End() - 1] == '\n';
  const size_t end = panel.End() - endsLine;
  const bool severalLines = panel.text.find('\n', start) < end;
  panel.text.erase(start, end - start);
  panel.PlaceCaret(start);
  const bool isEmpty = panel.LineStart(start) == start && panel.LineEnd(start) == start;
  if (isEmpty && (!inserts || (severalLines && endsLine))) DeleteLine(panel, start);
}
