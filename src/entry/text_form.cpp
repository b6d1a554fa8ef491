#include "entry/text_form.h"

#include <algorithm>

#include "base/html_tags.h"
#include "base/languages.h"
#include "base/modifiers.h"
#include "base/source_scanner.h"
#include "base/source_tokens.h"
#include "base/text.h"
#include "base/words.h"
#include "entry/conversion/line_converter.h"
#include "entry/line_place.h"
#include "entry/scan.h"
#include "entry/typed_item.h"
#include "outline/function_values.h"
#include "outline/markup.h"
#include "outline/node_kinds.h"
#include "outline/node_text.h"
#include "outline/text_scan.h"
#include "outline/title.h"

static bool IsOfAddress(std::string_view text, size_t slashes) {
  const std::string_view before = text.substr(0, slashes), behind = text.substr(slashes + 2);
  const auto isLetter = [](char c) { return std::isalnum(static_cast<unsigned char>(c)) != 0; };
  return before.size() > 2 && before.ends_with(':') && isLetter(before.end()[-2]) && isLetter(before.end()[-3]) &&
         !behind.empty() && isLetter(behind[0]);
}

bool HoldsAddress(std::string_view text) {
  size_t at = text.find("//");
  while (at != scan::npos && !IsOfAddress(text, at)) at = text.find("//", at + 2);
  return at != scan::npos;
}

size_t FindTitleMark(std::string_view mark, std::string_view text, int language) {
  size_t at = text.find(mark);
  while (at != scan::npos && mark == "//" && IsOfAddress(text, at)) at = text.find(mark, at + 2);
  if (at == scan::npos) return at;
  int brackets = 0;
  for (const SourceToken& token : ScanSource(text, language)) {
    if (token.begin > at) break;
    const std::string_view code = text.substr(token.begin, token.end - token.begin);
    const bool isApostrophe =
        code.starts_with('\'') && token.begin > 0 && scan::IsIdentifier(text.substr(token.begin - 1, 1));
    const bool isTitle = token.isOpen || isApostrophe || code.starts_with("//");  // don't () // why
    const bool divides = brackets > 0 && code == "//";                            // f(a // 2)
    if (at < token.end && (!isTitle || divides)) at = text.find(mark, token.end);
    if (code == "(" || code == "[") ++brackets;
    if (code == ")" || code == "]") --brackets;
  }
  return at;
}

bool NamesRoutine(std::string_view text, int language, bool isKnown) {
  const std::vector<std::string> words = Split(text, " ");
  if (words.size() < 2 || !scan::IsIdentifier(words.back()) || IsBuiltinTypeName(words.back(), language)) return false;
  const auto isBefore = [&](const std::string& word) {
    return word == "function" || IsModifier(word, language) || LooksLikeType(word, language);
  };
  return std::all_of(words.begin(), words.end() - 1, isBefore) &&
         (isKnown || words.back() == "main" || HasWord(" async function void ", words.end()[-2]));
}

constexpr LanguageSet kHoldsFunctions = IsCppFamilyLanguage | IsJavaLanguage | IsJavaScriptLanguage | IsPhpLanguage;

bool ClosesBlock(std::string_view text, int language) {
  const std::string lowered = LowerCase(Trim(text));
  if (kHoldsFunctions(language) && ClosesFunctionValue(text)) return true;
  if (!lowered.empty() && Contains(")]}", lowered.substr(0, 1))) {
    return lowered.find_first_not_of(")]}, ;") == std::string::npos;
  }
  if (IsMarkupLanguage(language)) return lowered.starts_with("</") && lowered.find('>') + 1 == lowered.size();
  if (IsPascalLanguage(language)) return lowered == "end" || lowered == "end;" || lowered == "end.";
  if (IsRubyLanguage(language)) return lowered == "end" || lowered.starts_with("end.");
  if (!IsBasicLanguage(language)) return false;
  constexpr std::string_view kBlocks =
      " class enum function if module namespace property select structure sub try type while with ";
  return (lowered.starts_with("end ") && HasWord(kBlocks, lowered.substr(4))) || lowered == "loop" ||
         lowered == "wend" || lowered == "next" || lowered.starts_with("next ");
}

bool IsTextOfPage(std::string_view text, int language, bool commaSeparates) {
  text = Trim(text);
  if (!IsMarkupLanguage(language) || text.empty() || Contains("_<?!", text.substr(0, 1)) || Contains(text, "%%"))
    return false;
  // "p // text" and "href = "x"" begin with a name, "a href="x"" with an element and its attribute.
  const size_t mark = std::min(text.find(" // "), text.find('='));
  if (text.find('<') < mark || PosOutsideQuotes("</", text) != scan::npos) return true;
  if (mark != std::string_view::npos) {
    const std::string_view name = TrimRight(text.substr(0, mark));
    const std::vector<std::string> words = Split(name, " ");
    const bool hasKind = std::ranges::any_of(NodeKindSuffixes, [&](auto kind) { return Contains(name, kind); });
    const bool isTitle = words.size() == 1 || hasKind || IsHtmlTagName(words[0]);
    return !isTitle || words[0].find_first_of("$<{'\"") != std::string::npos;  // "$a = 1;" is no attribute
  }
  if (Contains(text, "//") && !Contains(text, " ")) return false;
  if (Contains("$[(", text.substr(0, 1)) || text.ends_with('(')) return true;
  // "{name}" and "end." name nothing.
  if (text.find_first_of("{}<>@") != std::string_view::npos || Contains(".,;", text.substr(text.size() - 1)))
    return true;
  const std::vector<std::string> items = commaSeparates ? Split(text, ",") : std::vector{std::string(text)};
  return std::ranges::any_of(items, [](std::string_view item) { return Contains(Trim(item), " "); });
}

std::string NameBehindBlock(std::string_view text) {
  text = Trim(text);
  if (!text.starts_with('}') || !text.ends_with(';')) return {};
  text = Trim(text.substr(1, text.size() - 2));
  return scan::IsIdentifier(text) ? std::string(text) : std::string();
}

std::string PostTestOf(std::string_view text, int language) {
  text = Trim(text);
  if (IsBasicLanguage(language)) {
    for (const std::string_view word : {"while ", "until "}) {
      if (StartsWithNoCase(text, "loop " + std::string(word))) return std::string(word).append(Trim(text.substr(11)));
    }
    return {};
  }
  if (!text.starts_with('}') || !text.ends_with(';')) return {};
  text = Trim(text.substr(1, text.size() - 2));
  const std::string_view condition = TrimLeft(text.substr(std::min<size_t>(text.size(), 5)));
  const std::string word(text.substr(0, 5));
  const bool isTest = word == "while" || (word == "until" && IsPerlLanguage(language));
  return isTest && condition.starts_with('(') ? word + " " + scan::UnwrapCondition(condition) : std::string();
}
