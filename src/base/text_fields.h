// Fields, words and places to break within one text.
#pragma once

#include <string>
#include <string_view>

std::string_view GetTabField(size_t index, std::string_view text);                  // from 0; empty beyond the last one
std::string DeleteTabField(size_t index, std::string_view text);                    // those before it joined by " / "
std::string_view GetNthDigitRun(std::string_view text, size_t number);              // from 1
std::string GetWordInitials(std::string_view text, std::string_view between = {});  // "Hello World" to "HW"

std::string Quoted(std::string_view text);
std::string_view StripQuotes(std::string_view text);          // one pair of either kind around something
std::string_view GetValueAfterEquals(std::string_view line);  // without its quotes; the line when it has no "="
std::string_view TrimLeadingBlanks(std::string_view text);    // full-width ones too
// Without the blank lines around it. The first of several lines stays where it stands above the next one: chords belong
// to the words below them.
std::string_view TrimBlankLines(std::string_view text);
std::string_view StripUrlFragment(std::string_view url);
std::string_view StripTrailingStar(std::string_view text);  // " *", unless there is another one before it
std::string ExpandTabs(std::string_view text);              // to columns of 8

// Where a long line can go on in the next one: behind punctuation, at a blank, before an opening bracket. The last such
// place within that length, the first one from there on.
size_t FindLastBreakPos(std::string_view text, size_t length = std::string_view::npos);
size_t FindFirstBreakPos(std::string_view text, size_t from = 0);

// Where the caret goes in a title made from a template: between quotes, behind "= ", else at the end.
size_t GetTemplateCaretPos(std::string_view title);

// 0: no day in the format. Else 1, and 1 more for the year and for the month that stand before it.
int GetDateFieldOrder(std::string_view dateFormat);

// "design (2週 - 1月) # note": a name, days, and days after something else.
struct TaskDuration {
  std::string name;
  int days = -1;  // -1: not a number
  int offset = 0;
};
TaskDuration ParseTaskDuration(std::string_view line);
