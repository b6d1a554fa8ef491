#include "base/modifiers.h"

#include <algorithm>

#include "base/text.h"

namespace {

struct ModifierRow {
  LanguageSet languages;
  std::string_view words;
};
constexpr LanguageSet kCOfAnyKind = IsCLanguage | IsCppFamilyLanguage;
constexpr LanguageSet kLikeJava = IsJavaLanguage | IsTextLanguage;  // classes in a text are described so

constexpr ModifierRow kAccess[] = {
    {IsCppFamilyLanguage | kLikeJava | IsJavaScriptLanguage | IsPhpLanguage | IsBasicLanguage | IsPascalLanguage,
     " private protected public "},
    {IsCSharpLanguage, " internal "},
    {IsBasicLanguage, " friend "},
    {IsPascalLanguage, " published "},
};
constexpr ModifierRow kOthers[] = {
    {kCOfAnyKind | kLikeJava | IsJavaScriptLanguage | IsPhpLanguage | IsBasicLanguage, " static "},
    {kCOfAnyKind, " const extern inline register volatile "},
    {IsCppLanguage, " abstract constexpr explicit final friend mutable override thread_local virtual "},
    {IsCSharpLanguage, " abstract async override partial readonly required sealed unsafe virtual "},
    {kLikeJava, " abstract default final native non-sealed sealed strictfp synchronized transient volatile "},
    {IsJavaScriptLanguage, " abstract async declare default export final override readonly "},
    {IsPhpLanguage, " abstract final readonly "},
    {IsBasicLanguage,
     " async default notoverridable overloads overridable overrides partial readonly shadows shared writeonly "},
};

template <size_t N>
bool Holds(const ModifierRow (&rows)[N], std::string_view word, int language) {
  const std::string known =
      IsBasicLanguage(language) || IsPascalLanguage(language) ? LowerCase(word) : std::string(word);
  return std::ranges::any_of(
      rows, [&](const ModifierRow& row) { return row.languages(language) && HasWord(row.words, known); });
}

}  // namespace

bool IsAccessWord(std::string_view word, int language) { return Holds(kAccess, word, language); }

bool IsModifier(std::string_view word, int language) {
  return IsAccessWord(word, language) || Holds(kOthers, word, language);
}
