// Deleting lines by what stands in them.
#include <algorithm>

#include "base/regex.h"
#include "base/text.h"
#include "editing/search/typed_pattern.h"
#include "outline/dated_entries.h"
#include "outline/panel_text.h"
#include "platform/messages.h"
#include "settings/command.h"
#include "settings/lists.h"
#include "settings/prompts.h"
#include "text/panel_edit.h"

namespace {

struct Asked {
  const char* japanese;
  const char* english;
};
constexpr Asked kMatched = {"削除する行にﾏｯﾁさせる文字列", "String to match for deleting lines"};
constexpr Asked kUnmatched = {"削除しない行にﾏｯﾁさせる文字列", "String to match for not deleting lines"};
constexpr Asked kBoth = {"削除 しない/する 行にﾏｯﾁさせる文字列", "String to match for do not/do deleting lines"};

// Each item has a pattern for the lines that it keeps, one for those that it deletes, or both.
struct PatternRow {
  std::string_view variant;
  const Asked& asked;
  StoredList* keeps;
  StoredList* deletes;
};
const PatternRow kPatterns[] = {
    {"matching", kMatched, nullptr, &Lists.strToReplacesToDel},
    {"matching-search", kMatched, nullptr, &Lists.strToSearchsToDel},
    {"others", kUnmatched, &Lists.strToReplacesToDel, nullptr},
    {"others-search", kUnmatched, &Lists.strToSearchsToDel, nullptr},
    {"both", kBoth, &Lists.strToSearchsToDel, &Lists.strToReplacesToDel},
};

bool Ask(const PatternRow& row) {
  std::vector<StoredList*> lists;
  for (StoredList* list : {row.keeps, row.deletes}) {
    if (list) lists.push_back(list);
  }
  return AskForLists(Say(row.asked.japanese, row.asked.english), lists);
}

bool DeleteByPattern(PanelText& panel, const PatternRow& row) {
  if (!Ask(row)) return false;
  const LineRange range = panel.length > 0 ? SelectedLines(panel) : AllLines(panel);
  const SearchedPlace place{.text = std::string_view(panel.text).substr(range.start, range.Length())};
  const auto isEmpty = [](const StoredList* typed) { return typed && typed->Current().empty(); };
  const auto patternOf = [&](StoredList* typed) { return Regex(typed ? PatternToChange(*typed, place) : ""); };
  const Regex keeps = patternOf(row.keeps), deletes = patternOf(row.deletes);
  std::vector<std::string> lines = LinesOf(panel, range);
  const auto isKept = [&](const std::string& line) { return keeps.Matches(line); };
  if (isEmpty(row.keeps) || isEmpty(row.deletes) || std::ranges::none_of(lines, isKept)) {
    return ReportSearch(false), false;
  }
  std::erase_if(lines,
                [&](const std::string& line) { return !isKept(line) || (row.deletes && deletes.Matches(line)); });
  const size_t itsBreak = lines.empty() && range.end < panel.text.size();
  panel.text.replace(range.start, range.Length() + itsBreak, Join(lines, "\n"));
  panel.PlaceCaret(std::min(panel.start, panel.text.size()));
  return true;
}

std::string WithoutSpaceLines(const std::string& text) {
  static const Regex atStart("^\n+"), between("\n(( |　|\t)*\n)+");
  const RegexMatch start = atStart.Find(text);
  return between.ReplaceAll(start && start.start == 0 ? text.substr(start.length) : text, "\n");
}

std::string Cleaned(const std::string& text, const Command& command) {
  if (command.variant == "rulers") return ReplaceAll(text, "-----\n\n", "");
  if (command.variant == "blank-lines") return WithoutSpaceLines(text);
  if (command.variant == "blank-lines-in-quotations") return ReplaceAll(text, "</div>\n\n<div class=\"ref\">\n", "");
  return Regex("\n*" + MemoTimePattern() + "\n*").ReplaceAll(text, "");
}

bool DeleteMemoLines(PanelText& panel, Command& command) {
  const auto* row = RowOf(kPatterns, command);
  if (row) {
    if (!DeleteByPattern(panel, *row)) return false;
  } else if (panel.length == 0) {
    const size_t caret = Cleaned(panel.text.substr(0, panel.start), command).size();
    panel.text = Cleaned(panel.text, command);
    panel.PlaceCaret(std::min(caret, panel.text.size()));
  } else {
    panel.Replace(panel.start, panel.length, Cleaned(std::string(panel.Selected()), command));
    const size_t start = panel.LineStart(panel.start);
    if (start == panel.LineEnd(panel.start)) panel.text.erase(start, 1);
  }
  BackUpText(*panel.slot);
  return true;
}
const CommandEntry deleteMemoLines{"DeleteMemoLines", Edits<DeleteMemoLines>};

}  // namespace
