#include "editing/search/typed_pattern.h"

#include "base/regex.h"
#include "base/text.h"
#include "editing/search/tree_search.h"
#include "settings/lists.h"
#include "settings/option.h"

namespace {

bool IsAnchor(std::string_view text) { return text == "^" || text == "$"; }

bool Holds(const SearchedPlace& place, const std::string& pattern) {
  return Regex(pattern, Case::Ignore).Matches(place.text) || (place.tree && Occurs(pattern, *place.tree)) ||
         (place.holds && place.holds(pattern));
}

std::string PatternOf(std::string_view typed, const SearchedPlace& place) {
  const std::string asItStands = Regex::Escape(typed);
  const bool isText = !IsAnchor(typed) && (Holds(place, asItStands) || !Regex(typed).IsValid());
  return isText ? asItStands : std::string(typed);
}

}  // namespace

std::string TypedPattern(StoredList& typed, const SearchedPlace& place, bool eachWord) {
  using Search = StoredEntry::Search;
  if (typed.entries.empty()) return {};
  StoredEntry& current = typed.entries.front();
  if (current.search == Search::ForExpression) return current.key;
  if (current.search == Search::ForText && !eachWord) return Regex::Escape(current.key);
  const std::string pattern = TypedPattern(current.key, place, eachWord);
  if (!eachWord && pattern != current.key) current.search = Search::ForText;
  return pattern;
}

std::string TypedPattern(std::string_view typed, const SearchedPlace& place, bool eachWord) {
  if (Regex::Escape(typed) == typed) return std::string(typed);
  if (!eachWord) return PatternOf(typed, place);
  std::vector<std::string> words = Split(typed, " ");
  for (std::string& word : words) word = PatternOf(word, place);
  return Join(words, " ");
}

std::string TypedReplacement(std::string_view typed, std::string_view pattern) {
  static const Regex escaped("\\\\.");
  const std::string unescaped = escaped.ReplaceAll(pattern, "");
  const bool isExpression =
      Regex::Escape(unescaped) != unescaped || option::ComWithRegExp || Lists.replaces.Find("", typed);
  if (isExpression) return std::string(typed);
  static const Regex sign("\\\\.|&");
  std::string replacement;
  size_t copied = 0;
  for (RegexMatch match; (match = sign.Find(typed, copied)); copied = match.End()) {
    replacement.append(typed.substr(copied, match.start - copied));
    replacement.append(match.length == 1 ? "\\&" : match.In(typed));
  }
  return replacement.append(typed.substr(copied));
}

bool IsBroken(std::string_view typed, const SearchedPlace& place) {
  return typed.empty() || (!Regex(typed).IsValid() && !Holds(place, Regex::Escape(typed)));
}

std::string TextToType(std::string_view text) { return IsAnchor(text) ? Regex::Escape(text) : std::string(text); }
