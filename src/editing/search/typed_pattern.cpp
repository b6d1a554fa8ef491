#include "editing/search/typed_pattern.h"

#include <algorithm>

#include "base/regex.h"
#include "base/text.h"
#include "editing/search/tree_search.h"
#include "platform/control.h"
#include "platform/messages.h"
#include "platform/toolkit.h"
#include "settings/caption.h"
#include "settings/lists.h"
#include "settings/option.h"
#include "settings/panels.h"

namespace {

bool IsAnchor(std::string_view text) { return text == "^" || text == "$"; }

bool Holds(const SearchedPlace& place, const std::string& pattern) {
  return Regex(pattern, Case::Ignore).Matches(place.text) || (place.tree && Occurs(pattern, *place.tree)) ||
         (place.holds && place.holds(pattern));
}

std::string PatternOf(std::string_view typed, const SearchedPlace& place) {
  const std::string asItStands = Regex::Escape(typed);
  if (asItStands == typed) return asItStands;
  const bool mayBeText = !IsAnchor(typed) && !option::ComWithRegExp;
  const bool isText = (mayBeText && Holds(place, asItStands)) || !Regex(typed).IsValid();
  return isText ? asItStands : std::string(typed);
}

// It matches one text alone.
bool IsPlain(std::string_view pattern) {
  static const Regex kPlain(R"(([^][^$.()|*+?\\]|\\\W)*)");
  return kPlain.MatchesWhole(pattern);
}

// "^from", "[0-9]+", ".*" and "\d" stand in no text by chance.
bool IsPlainlyExpression(std::string_view typed) {
  static const Regex kSign(R"(\\.|[].][*+])");
  return typed.starts_with('^') || kSign.Matches(typed);
}

}  // namespace

std::string TypedPattern(StoredList& typed, const SearchedPlace& place, bool eachWord) {
  using Search = StoredEntry::Search;
  if (typed.entries.empty()) return {};
  StoredEntry& current = typed.entries.front();
  if (current.search == Search::ForExpression) return current.key;
  if (current.search == Search::ForText && !eachWord && !option::ComWithRegExp) return Regex::Escape(current.key);
  const std::string pattern = TypedPattern(current.key, place, eachWord);
  if (!eachWord && pattern != current.key) current.search = Search::ForText;
  return pattern;
}

std::string TypedPattern(std::string_view typed, const SearchedPlace& place, bool eachWord) {
  if (!eachWord) return PatternOf(typed, place);
  std::vector<std::string> words = Split(ReplaceAll(typed, kWideBlank, " "), " ");
  for (std::string& word : words) word = PatternOf(word, place);
  return Join(words, " ");
}

std::string PatternToChange(StoredList& typed, const SearchedPlace& place, bool eachWord) {
  const std::string pattern = TypedPattern(typed, place, eachWord), text = typed.Current();
  if (text == "$" && Holds(place, "\\$")) return "\\$";
  const bool isMeant = IsPlain(pattern) || IsPlainlyExpression(text) || option::ComWithRegExp ||
                       typed.entries.front().search == StoredEntry::Search::ForExpression;
  if (isMeant || !Holds(place, pattern)) return pattern;
  const Answer answer = ShowMessageDlg(Say(text + " はそのままでは見つかりません\n正規表現ですか?",
                                           text + " stands nowhere as it is.\nIs it a regular expression?"),
                                       MessageKind::Question, Buttons::YesNo, true);
  if (answer != Answer::Yes) return Regex::Escape(text);
  typed.SetExpression(text);
  return pattern;
}

std::string TypedReplacement(std::string_view typed, std::string_view pattern) {
  if (!IsPlain(pattern) || option::ComWithRegExp || Lists.replaces.Find("", typed)) return std::string(typed);
  static const Regex sign("\\\\.|&");
  std::string replacement;
  size_t copied = 0;
  for (RegexMatch match; (match = sign.Find(typed, copied)); copied = match.End()) {
    replacement.append(typed.substr(copied, match.start - copied));
    replacement.append(match.length == 1 ? "\\&" : match.In(typed));
  }
  return replacement.append(typed.substr(copied));
}

std::string TextToType(std::string_view text) { return IsAnchor(text) ? Regex::Escape(text) : std::string(text); }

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
