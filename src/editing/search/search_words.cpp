#include "editing/search/search_words.h"

#include <algorithm>

#include "base/text.h"
#include "platform/control.h"
#include "platform/messages.h"
#include "platform/toolkit.h"
#include "settings/caption.h"
#include "settings/option.h"
#include "settings/panels.h"

SearchWords::SearchWords(std::string_view pattern, bool each) {
  const bool divides = each && FindNoCase(pattern, kLineMark) == pattern.npos;
  for (const std::string& word : divides ? Split(pattern, " ") : std::vector{std::string(pattern)}) {
    if (!word.empty()) words_.emplace_back(word, Case::Ignore);
  }
}

RegexMatch SearchWords::Find(std::string_view text) const {
  RegexMatch match;
  for (const Regex& word : words_) {
    match = word.Find(text);
    if (!match) break;
  }
  return match;
}

std::string AnyWord(std::string_view text) {
  static const Regex blanks(" +");
  return blanks.ReplaceAll(TrimRight(text), "|");
}

namespace {

struct NotFound {
  const char *japanese, *english;
};
// In the order of Searched.
constexpr NotFound kNotFound[] = {
    {"見つかりません", "Not found"},
    {"これより下には見つかりません", "Not found further down"},
    {"これより上には見つかりません", "Not found further up"},
};

}  // namespace

void ReportSearch(bool found, Searched range) {
  if (found) {
    WithdrawNotFound();
  } else {
    const auto& [japanese, english] = kNotFound[static_cast<size_t>(range)];
    ShowTitleMessage(japanese, english);
    ShowStatus(Say(japanese, english));
  }
  if (found ? option::PlaySoundOnSearched : option::PlaySoundOnSearchEnded) Beep();
}

void WithdrawNotFound() {
  const Control* status = FindControl("StatusBar1");
  const auto isShown = [&](const NotFound& text) { return status->Text() == Say(text.japanese, text.english); };
  if (!status || !std::ranges::any_of(kNotFound, isShown)) return;
  ShowFileOfPage();
  UpdateWindowTitle();
}
