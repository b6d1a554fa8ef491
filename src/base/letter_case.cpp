#include "base/letter_case.h"

#include <locale.h>
#include <wctype.h>

#include "base/text.h"

enum class Letters { All, Narrow };

template <wint_t (*change)(wint_t, locale_t)>
static std::string EachLetter(std::string_view text, Letters changed = Letters::All) {
  static const locale_t anyLanguage = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
  std::string result;
  for (size_t at = 0; at < text.size(); at += CharLength(text, at)) {
    const char32_t letter = CharAt(text, at);
    const bool stays =
        !anyLanguage || (changed == Letters::Narrow && TextWidth(text.substr(at, CharLength(text, at))) > 1);
    AppendChar(result, stays ? letter : static_cast<char32_t>(change(static_cast<wint_t>(letter), anyLanguage)));
  }
  return result;
}

std::string LowerLetters(std::string_view text) { return EachLetter<towlower_l>(text); }
std::string UpperLetters(std::string_view text) {
  // These have no capital of their own.
  constexpr std::string_view kSeveral[][2] = {
      {"ß", "SS"},  {"ŉ", "ʼN"},  {"ﬀ", "FF"}, {"ﬁ", "FI"}, {"ﬂ", "FL"},
      {"ﬃ", "FFI"}, {"ﬄ", "FFL"}, {"ﬅ", "ST"}, {"ﬆ", "ST"},
  };
  std::string result = EachLetter<towupper_l>(text);
  if (IsAscii(result)) return result;
  for (const auto& [letter, capitals] : kSeveral) result = ReplaceAll(result, letter, capitals);
  return result;
}

std::string LowerLatin(std::string_view text) { return EachLetter<towlower_l>(text, Letters::Narrow); }
std::string UpperLatin(std::string_view text) { return EachLetter<towupper_l>(text, Letters::Narrow); }
