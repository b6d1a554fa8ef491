// Going to a line by its number, or to the one that a message in the result panel names.
#include <algorithm>

#include "base/text.h"
#include "base/words.h"
#include "outline/document.h"
#include "outline/navigation.h"
#include "outline/panes.h"
#include "outline/tool_messages.h"
#include "platform/dialogs.h"
#include "platform/memo.h"
#include "platform/messages.h"
#include "platform/tree_view.h"
#include "settings/command.h"
#include "settings/lists.h"
#include "settings/prompts.h"
#include "settings/settings.h"
#include "text/memo_files.h"

namespace {

// Lines and columns count from 1 here, as people do. Column 0 selects the whole line.
struct Place {
  int line = 0, column = 0;
};

void ShowPlace(TabPage& slot, const Place& place) {
  Memo& memo = *slot.memo;
  const size_t line = std::min(static_cast<size_t>(place.line), memo.LineCount()) - 1;
  const std::string text = memo.Line(line);
  ActivatePage(slot.name);
  memo.Focus();
  if (place.column == 0) return memo.Select(memo.LineStart(line), text.size());
  memo.Select(memo.LineStart(line) + CharToByte(text, static_cast<size_t>(place.column - 1)));
}

// Without the panels in sight the node that made the line is selected.
void GoTo(TabPage& slot, const Place& place) {
  if (place.line <= 0) return;
  if (FindControl("ComAndSrcPanel")->Visible()) return ShowPlace(slot, place);
  Document& document = FocusedDocument();
  if (Node* node = FindNodeForSourceLine(place.line, document.tree.Root())) {
    document.tree.MakeVisible(node);
    document.tree.Select(node);
    PaneOf(document).view->Focus();
  }
}

// "begin", "end", "12" or "12, 5". A column is kept for the next entry without one.
std::optional<Place> ParsePlace(std::string_view answer, int lines) {
  static int column = 0;
  if (answer == "begin") return Place{1};
  if (answer == "end") return Place{lines};
  const auto spec = ParseLineNumberSpec(answer);
  if (!spec) return std::nullopt;
  if (spec->second) column = *spec->second;
  Settings.lineNumber = std::clamp(spec->first, 1, lines);
  return Place{Settings.lineNumber, column};
}

std::optional<Place> AskForPlace(const Memo& memo) {
  const size_t caret = memo.SelectionStart();
  const std::string text = memo.Text();
  const std::string where = " - " + std::to_string(memo.LineOf(caret) + 1) + "/" + std::to_string(memo.LineCount()) +
                            " (" + std::to_string(CountChars(std::string_view(text).substr(0, caret))) + "/" +
                            std::to_string(CountChars(text)) + ")";
  const auto answer = AskForText(Say("行番号", "line number") + where, "", &Lists.lineNumbers, 300);
  if (!answer) return std::nullopt;
  if (!answer->empty()) Lists.lineNumbers.SetCurrent(*answer);
  return ParsePlace(*answer, static_cast<int>(memo.LineCount()));
}

void GoToLineCommand(Command& command) {
  TabPage* slot = ActiveTextPage();
  if (!slot || (PaneOf(FocusedDocument()).view && PaneOf(FocusedDocument()).view->IsEditing())) return;
  TabPage& result = ResultPanel();
  TabPage& source = SrcPanel();
  const bool isResult = slot == &result;
  if (isResult && result.memo->SelectionLength() > 0) {
    const std::string selected = result.memo->SelectedText();
    if (IsNumeric(selected)) GoTo(source, {std::stoi(selected.substr(0, 9))});
    return;
  }
  if (isResult || command.variant == "error") {
    const size_t line = result.memo->LineOf(result.memo->SelectionStart());
    const auto named = ParseErrorLine(Lines(result.memo->Text()), line, MainDocument().language);
    if (named) return GoTo(source, {*named});
  }
  // Numbers in the result panel are those of the source.
  if (isResult && !command.shift && !source.memo->IsEmpty()) slot = &source;
  if (const auto place = AskForPlace(*slot->memo)) GoTo(*slot, *place);
}
const CommandEntry goToLineCommand{"GoToLineCommand", GoToLineCommand};

void ShowCounts(Command&) {
  const TabPage* slot = ActiveTextPage();
  if (!slot) return;
  const std::string text = slot->memo->Text();
  const std::string chars = std::to_string(CountChars(ReplaceAll(text, "\n", "")));
  const std::string lines = std::to_string(Lines(text).size());
  ShowWarning(Say("文字数: ", "num of chars: ") + chars + "\n" + Say("行数: ", "num of lines: ") + lines);
}
const CommandEntry showCounts{"ShowMemoCounts", ShowCounts};

}  // namespace
