#include "base/modifiers.h"

#include "base/text.h"
#include "base/words.h"

namespace {

struct DeclaringWords {
  LanguageSet languages;
  std::string_view access, modifiers, types, others, accessors = {};
};
// The first row that holds the language. Classes in a text are described as those of Java.
constexpr DeclaringWords kWords[] = {
    {IsCSharpLanguage, " internal private protected public ",
     " abstract async const extern override partial readonly required sealed static unsafe virtual volatile ",
     " class enum interface record struct ", " namespace ", " add get init remove set "},
    {IsCppFamilyLanguage, " private protected public ",
     " abstract const constexpr explicit extern final friend inline mutable override register static thread_local "
     "virtual volatile ",
     " class enum struct union ", " namespace "},
    {IsCLanguage, " ", " const extern inline register static volatile ", " enum struct union ", " "},
    {IsJavaLanguage | IsTextLanguage, " private protected public ",
     " abstract default final native non-sealed sealed static strictfp synchronized transient volatile ",
     " class enum interface record ", " "},
    {IsJavaScriptLanguage, " private protected public ",
     " abstract async declare default export final override readonly static ", " class enum interface ",
     " function namespace ", " get set "},
    {IsPhpLanguage, " private protected public ", " abstract final readonly static ", " class enum interface trait ",
     " function namespace "},
    {IsPerlLanguage, " ", " ", " class ", " package sub "},
    {IsPythonLanguage, " ", " async ", " class ", " def "},
    {IsRubyLanguage, " private protected public ", " module_function private_class_method ", " class module ", " def "},
    {IsBasicLanguage, " friend private protected public ",
     " async default notoverridable overloads overridable overrides partial readonly shadows shared static "
     "writeonly ",
     " class enum interface module structure type ", " function namespace property sub ", " get let set "},
    {IsPascalLanguage, " private protected public published ", " ", " class record ", " function procedure "},
    {LanguageSet::Of(kLSL), " ", " ", " ", " state "},
};

DeclaringWords WordsOf(int language) {
  for (const DeclaringWords& row : kWords) {
    if (row.languages(language)) return row;
  }
  return {};
}

bool Holds(std::string_view words, std::string_view word, int language) {
  return (IsBasicLanguage | IsPascalLanguage)(language) ? HasWord(words, LowerCase(word)) : HasWord(words, word);
}

}  // namespace

bool IsAccessWord(std::string_view word, int language) { return Holds(WordsOf(language).access, word, language); }

bool IsModifier(std::string_view word, int language) {
  return IsAccessWord(word, language) || Holds(WordsOf(language).modifiers, word, language);
}

bool IsTypeWord(std::string_view word, int language) { return Holds(WordsOf(language).types, word, language); }

bool IsDeclaringWord(std::string_view word, int language) {
  return IsTypeWord(word, language) || Holds(WordsOf(language).others, word, language);
}

bool DeclaresApart(std::string_view line, int language) {
  const TextPair word = SplitAt(BehindModifiers(line, language), " ");
  const std::string_view name = TrimLeft(word.after);
  return IsBasicLanguage(language) && IsDeclaringWord(word.before, language) && !name.empty() && IsPartOfName(name[0]);
}

bool IsAccessorWord(std::string_view word, int language) { return Holds(WordsOf(language).accessors, word, language); }

bool IsWordBeforeFunction(std::string_view word) {
  return IsAccessorWord(word, kJavaScript) || HasWord(" * async default export function function* ", word);
}

std::string_view BehindModifiers(std::string_view declaration, int language) {
  while (true) {
    const TextPair word = SplitAt(declaration, " ");
    if (!word.found || word.before == "const" || !IsModifier(word.before, language)) return declaration;
    declaration = TrimLeft(word.after);
  }
}

bool IsAccessLabel(std::string_view title) {
  return title.ends_with(':') && IsAccessWord(title.substr(0, title.size() - 1), kCPP);
}

bool IsSectionWord(std::string_view word) { return IsAccessWord(word, kCPP) || HasWord(" signals Q_SIGNALS ", word); }

bool IsWordBeforeBase(std::string_view word) { return word == "virtual" || IsAccessWord(word, kCPP); }
