#include "entry/words/scan.h"

#include <algorithm>

#include "base/text.h"
#include "base/words.h"
#include "outline/text_scan.h"

namespace scan {

size_t FindTopLevel(std::string_view token, std::string_view text) {
  return PosOutsideQuotes(token, text, kNone, TopLevelScan::kBrackets);
}
size_t FindStatementMark(std::string_view token, std::string_view text) {
  return PosOutsideQuotes(token, text, kNone, TopLevelScan::kStatements);
}

std::vector<std::string_view> ItemsFromEnd(std::string_view list, std::string_view separator) {
  std::vector<std::string_view> items;
  while (true) {
    // A statement may compare its values.
    const size_t at = separator == ";" ? FindStatementMark(separator, list) : FindTopLevel(separator, list);
    if (const std::string_view item = Trim(list.substr(0, at)); !item.empty()) items.push_back(item);
    if (at == npos) return {items.rbegin(), items.rend()};
    list.remove_prefix(at + 1);
  }
}

// The last such sign that divides a declaration, and not its list or its value.
size_t FindTypeNameSplit(std::string_view text, char sign) {
  for (size_t at = text.size(); at-- > 0;) {
    const bool isInside = at > 0 && Contains(",=", text.substr(at - 1, 1));
    if (text[at] == sign && !isInside && !text.substr(at + 1).starts_with('=')) return at;
  }
  return npos;
}

std::string Head(std::string_view text, size_t end) { return std::string(TrimRight(text.substr(0, end))); }
std::string Tail(std::string_view text, size_t start) {
  return start >= text.size() ? std::string() : std::string(TrimLeft(text.substr(start)));
}

bool DropEnd(std::string& text, std::string_view end) {
  if (!text.ends_with(end)) return false;
  text = Head(text, text.size() - end.size());
  return true;
}

std::string Inside(std::string_view text, size_t open) {
  return open == npos ? "" : std::string(Trim(text.substr(open + 1, FindClosing(text, open) - open - 1)));
}

static std::string_view WithoutBrace(std::string_view head) {
  return head.ends_with('{') ? TrimRight(head.substr(0, head.size() - 1)) : head;
}

std::string StripInitializer(std::string_view text) { return Head(text, text.find_first_of("=(")); }

std::string RemoveWord(std::string_view word, std::string_view text) {
  const TextPair parts = SplitAt(text, word);
  return Joined(TrimRight(parts.before), TrimLeft(parts.after));
}

std::string ParenthesizeCondition(std::string_view text) {
  if (text.empty() || SplitGroup(WithoutBrace(text)).isWhole) return std::string(text);
  return "(" + std::string(text) + ")";
}

std::string UnwrapCondition(std::string_view text) {
  text = WithoutBrace(text);
  return std::string(SplitGroup(text).isWhole ? Trim(text.substr(1, text.size() - 2)) : text);
}

Group SplitGroup(std::string_view text) {
  const size_t close = text.starts_with('(') ? FindClosing(text, 0) : npos;
  if (close == npos) return {"", std::string(text), false};
  return {std::string(text.substr(0, close + 1)), Tail(text, close + 1), close + 1 == text.size()};
}

std::string_view TrailingIndex(std::string_view text) {
  size_t start = text.size();
  while (start != npos && text.substr(0, start).ends_with(']')) start = FindBracketAround(text, start - 1);
  return text.substr(std::min(start, text.size()));
}

std::string_view LeadingMarks(std::string_view text) {
  return text.substr(0, std::min(text.find_first_not_of("*!&"), text.size()));
}

bool IsIdentifier(std::string_view text) { return IsOneName(ReplaceAll(text, ".", "_")); }

bool IsMacroName(std::string_view text) {
  const auto isUpper = [](std::string_view word) {
    return word.size() > 1 && UpperCase(word) == word && LowerCase(word) != word;
  };
  if (!IsIdentifier(text)) return false;
  const bool isOfLibrary = text[0] >= 'A' && text[0] <= 'Z' && Contains(text, "_");
  return isUpper(text) || (isOfLibrary && isUpper(text.substr(text.rfind('_') + 1)));
}

}  // namespace scan
