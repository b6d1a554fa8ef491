// Going to a line by its number, or to the one that a message in the result panel names.
#include <algorithm>

#include "base/text.h"
#include "base/words.h"
#include "editing/search/typed_pattern.h"
#include "outline/document.h"
#include "outline/navigation.h"
#include "outline/panes.h"
#include "platform/dialogs.h"
#include "platform/memo.h"
#include "platform/messages.h"
#include "platform/tree_view.h"
#include "settings/command.h"
#include "settings/lists.h"
#include "settings/option.h"
#include "settings/prompts.h"
#include "settings/settings.h"
#include "text/memo_files.h"
#include "text/run_program.h"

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
  memo.Select(memo.LineStart(line) + CutToWidth(text, static_cast<size_t>(place.column - 1)).size());
}

void SelectNodeOfLine(const TabPage& slot, int line) {
  Document& document = FocusedDocument();
  Node* node = line > 0 ? FindNodeForSourceLine(line, FindTopOfSource(document, slot.fileName)) : nullptr;
  if (!node) return;
  document.tree.MakeVisible(node);
  document.tree.Select(node);
  if (PaneOf(document).view) PaneOf(document).view->Focus();
  ReportSearch(true);
}

// Without the panels in sight the node that made the line is selected, and from a tree always, unless the panels follow
// its lines.
void GoTo(TabPage& slot, const Place& place, bool fromTree = false) {
  if (place.line <= 0) return;
  if (FindControl("ComAndSrcPanel")->Visible() && !(fromTree && option::DoNotUseLinedSrcDisp)) {
    ShowPlace(slot, place);
  } else {
    SelectNodeOfLine(slot, place.line);
  }
}

// "begin", "end", "12" or "12, 5". A column is kept for the next entry without one.
std::optional<Place> ParsePlace(std::string_view answer, int lines) {
  static int column = 0;
  const int first = MainDocument().sourceLineOffset + 1, last = MainDocument().sourceLineOffset + lines;
  if (answer == "begin") return Place{1};
  if (answer == "end") return Place{lines};
  const auto spec = ParseLineNumberSpec(answer);
  if (!spec) return std::nullopt;
  if (spec->second) column = *spec->second;
  Settings.lineNumber = std::clamp(spec->first, first, last);
  return Place{Settings.lineNumber - MainDocument().sourceLineOffset, column};
}

// As files count: a line break is two, and so is a character of full width.
std::string LengthInFile(std::string_view text) {
  return std::to_string(TextWidth(text) + static_cast<size_t>(std::count(text.begin(), text.end(), '\n')));
}

void AskAndGo(TabPage* slot, TabPage* withKeys, bool fromTree) {
  const Memo& memo = *slot->memo;
  const size_t caret = memo.SelectionStart();
  const std::string text = memo.Text();
  const int last = static_cast<int>(memo.LineCount()) + MainDocument().sourceLineOffset;
  const std::string where = " - " + std::to_string(memo.LineOf(caret) + 1) + "/" + std::to_string(last) + " (" +
                            LengthInFile(std::string_view(text).substr(0, caret)) + "/" + LengthInFile(text) + ")";
  Modifiers keys;
  const auto answer = AskForText(Say("行番号", "line number") + where, "", &Lists.lineNumbers, 300, &keys);
  if (!answer) return;
  if (!answer->empty()) Lists.lineNumbers.SetCurrent(*answer);
  if (withKeys && (keys.ctrl || keys.shift)) slot = withKeys;
  const auto place = ParsePlace(*answer, static_cast<int>(slot->memo->LineCount()));
  if (place) GoTo(*slot, *place, fromTree);
}

// Where the line stands that a message names: on the page from which the program was run.
TabPage& SlotOfMessages(const TabPage& result) {
  TabPage* slot = result.memo->Text().starts_with(">") ? FindTextPage(TheLastRun().page) : nullptr;
  return slot && slot != &result ? *slot : SrcPanel();
}

void GoToLineCommand(Command& command) {
  TabPage* slot = ActiveTextPage();
  if (!slot || (PaneOf(FocusedDocument()).view && PaneOf(FocusedDocument()).view->IsEditing())) return;
  TabPage& result = ResultPanel();
  TabPage& source = SrcPanel();
  const bool isResult = slot == &result;
  // Without lines of a source the number is one of the text.
  const bool knowsLines = FocusedDocument().tree.Root()->rec.srcLastLine != -1 && !option::DoNotUseLineNumber;
  const bool fromTree = command.variant == "tree" && knowsLines;
  const std::string selected = isResult ? result.memo->SelectedText() : std::string();
  const bool ofMessage = command.variant == "error";
  if (!ofMessage && IsNumeric(selected)) return GoTo(source, {std::stoi(selected.substr(0, 9))});
  if (isResult || ofMessage) {
    if (const auto named = PlaceInMessage(result.memo->Text(), result.memo->SelectionStart())) {
      if (!GoToOtherFile(*named)) GoTo(SlotOfMessages(result), {named->line});
      return;
    }
  }
  // Numbers in the result panel are those of the source, unless a key says otherwise.
  const bool ofSource = isResult && !command.shift && !source.memo->IsEmpty();
  AskAndGo(ofSource ? &source : slot, ofSource ? &result : nullptr, fromTree);
}
const CommandEntry goToLineCommand{"GoToLineCommand", GoToLineCommand};

void ShowMemoCounts(Command&) {
  const TabPage* slot = ActiveTextPage();
  if (!slot) return;
  const std::string text = slot->memo->Text();
  const std::string chars = std::to_string(CountChars(ReplaceAll(text, "\n", "")));
  const std::string lines = std::to_string(Lines(text).size());
  ShowWarning(Say("文字数: ", "num of chars: ") + chars + "\n" + Say("行数: ", "num of lines: ") + lines);
}
const CommandEntry showMemoCounts{"ShowMemoCounts", ShowMemoCounts};

}  // namespace
