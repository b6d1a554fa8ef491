#include "outline/title_marks.h"

#include <cctype>

#include "base/languages.h"
#include "base/source_scanner.h"
#include "base/text.h"
#include "base/words.h"
#include "outline/label.h"
#include "outline/title.h"

constexpr size_t npos = std::string_view::npos;

static bool IsOfAddress(std::string_view text, size_t slashes) {
  const std::string_view before = text.substr(0, slashes), behind = text.substr(slashes + 2);
  const auto isLetter = [](char c) { return std::isalnum(static_cast<unsigned char>(c)) != 0; };
  return before.size() > 2 && before.ends_with(':') && isLetter(before.end()[-2]) && isLetter(before.end()[-3]) &&
         !behind.empty() && (isLetter(behind[0]) || behind[0] == '/');
}

bool HoldsAddress(std::string_view text) {
  size_t at = text.find("//");
  while (at != npos && !IsOfAddress(text, at)) at = text.find("//", at + 2);
  return at != npos;
}

size_t FindTitleMark(std::string_view mark, std::string_view text, int language) {
  size_t at = text.find(mark);
  while (at != npos && mark == "//" && IsOfAddress(text, at)) at = text.find(mark, at + 2);
  if (at == npos) return at;
  int brackets = 0;
  for (const SourceToken& token : ScanSource(text, language)) {
    if (token.begin > at) break;
    const std::string_view code = text.substr(token.begin, token.end - token.begin);
    const char last = token.begin > 0 ? text[token.begin - 1] : ' ';
    const bool isApostrophe =
        code.starts_with('\'') && !IsDigit(last) && (IsPartOfName(last) || last == '.' || last == '$');
    const std::string_view before = TrimRight(text.substr(0, token.begin));
    const bool isBehindWhole = before.ends_with(';') || before.ends_with('{') || before.ends_with('}');
    const bool isRemark = isBehindWhole && at > token.begin + 4;  // x = 5; // 50 %% of all
    const bool isTitle = token.isOpen || isApostrophe || (code.starts_with("//") && !isRemark);  // don't () // why
    const bool divides = brackets > 0 && code == "//";                                           // f(a // 2)
    if (at < token.end && (!isTitle || divides)) at = text.find(mark, token.end);
    if (code == "(" || code == "[") ++brackets;
    if (code == ")" || code == "]") --brackets;
  }
  return at;
}

bool MayBeTitle(std::string_view text, int language) {
  const size_t mark = text.find_first_not_of(' ', GetTitleHead(text).size());
  return mark == npos || FindTitleMark(text.substr(mark, 2), text, language) <= mark;
}

std::string WithMarkApart(std::string title, const Node* row, int language) {
  const bool isWhole = !row || IsTextLanguage(language) || LengthOfTypedName(title, row) > 0;
  const size_t mark = isWhole ? npos : FindTitleMark("//", title, language);
  if (mark != npos && mark > 0 && title[mark - 1] != ' ') title.insert(mark, " ");
  return title;
}
