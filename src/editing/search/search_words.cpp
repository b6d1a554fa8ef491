#include "editing/search/search_words.h"

#include "base/text.h"
#include "outline/node_text.h"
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
std::string NotFound() { return Say("見つかりません", "Not found"); }
}  // namespace

void ReportSearch(bool found) {
  if (found) {
    WithdrawNotFound();
  } else {
    ShowTitleMessage("見つかりません", "Not found");
    ShowStatus(NotFound());
  }
  if (found ? option::PlaySoundOnSearched : option::PlaySoundOnSearchEnded) Beep();
}

void WithdrawNotFound() {
  const Control* status = FindControl("StatusBar1");
  if (!status || status->Text() != NotFound()) return;
  ShowFileOfPage();
  UpdateWindowTitle();
}
