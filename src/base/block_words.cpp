#include "base/block_words.h"

#include <algorithm>
#include <iterator>

#include "base/language_facts.h"
#include "base/text.h"

namespace {

using enum BlockWord::Head;

// An outline may have the word of another language, and writes its own.
constexpr std::string_view kIfs = " if elif elseif elsif unless ";

// The first row with the word that holds the language.
constexpr BlockWord kWords[] = {
    {IsCSharpLanguage, "checked", Alone, {}, "}"},
    {IsCSharpLanguage, "fixed"},
    {IsCSharpLanguage, "lock"},
    {IsCSharpLanguage, "unchecked", Alone, {}, "}"},
    {IsCSharpLanguage, "unsafe", Alone, {}, "}"},
    {IsCSharpLanguage, "using"},
    {IsJavaLanguage, "synchronized"},
    {IsJavaScriptLanguage, "with"},
    {AllowsSingleStatement, "do", Alone},
    {AllowsSingleStatement, "switch"},
    {AllowsSingleStatement | IsPerlLanguage, "try", Alone, {}, "}"},
    {AllowsSingleStatement | IsPerlLanguage, "catch", Condition, " try catch ", "}"},
    {AllowsSingleStatement | IsPerlLanguage, "finally", Alone, " try catch ", "}"},

    {IsPerlLanguage, "continue", Alone, " for foreach until while "},
    {IsPerlLanguage | IsRubyLanguage, "unless"},
    {IsBasicLanguage | IsPerlLanguage | IsRubyLanguage | IsPascalLanguage, "until"},

    {IsPythonLanguage | IsPascalLanguage, "with"},
    {IsPythonLanguage | IsPascalLanguage, "try", Alone},
    {IsPythonLanguage | IsPascalLanguage, "except", Condition, " try except "},
    {IsPythonLanguage, "else", Alone, " if elif elseif elsif for while except "},
    {IsPythonLanguage | IsPascalLanguage, "finally", Alone, " try except else "},

    // What holds its branches, as "case" and "def" do, is none that they stand behind.
    {IsRubyLanguage, "begin", Alone},
    {IsRubyLanguage, "case"},
    {IsRubyLanguage, "when", Condition, " when in "},
    {IsRubyLanguage, "in", Condition, " when in "},
    {IsRubyLanguage, "else", Alone, " if elif elseif elsif unless when in rescue "},
    {IsRubyLanguage, "rescue", Condition, " begin rescue "},
    {IsRubyLanguage, "ensure", Alone, " begin rescue else "},

    {IsBasicLanguage, "do", Alone, {}, "loop"},
    {IsBasicLanguage, "for", Condition, {}, "next"},
    {IsBasicLanguage, "while", Condition, {}, "wend"},
    {IsBasicLanguage, "select"},
    {IsBasicLanguage, "case", Condition, " case "},
    {IsBasicLanguage, "synclock"},
    {IsBasicLanguage, "using"},
    {IsBasicLanguage, "with"},
    {IsBasicLanguage, "try", Alone},
    {IsBasicLanguage, "catch", Condition, " try catch "},
    {IsBasicLanguage, "finally", Alone, " try catch "},

    {HasStatements, "if"},
    {HasStatements, "elif", Condition, kIfs},
    {HasStatements, "elseif", Condition, kIfs},
    {HasStatements, "elsif", Condition, kIfs},
    {HasStatements, "else", Alone, kIfs},
    {HasStatements, "for"},
    {AllowsSingleStatement | IsPerlLanguage, "foreach"},
    {HasStatements, "while"},
};

}  // namespace

const BlockWord* FindBlockWord(std::string_view word, int language) {
  const auto* row = std::ranges::find_if(kWords, [&](const BlockWord& each) {
    return each.languages(language) &&
           (HasBlocksInAnyCase(language) ? EqualsNoCase(each.word, word) : each.word == word);
  });
  return row == std::end(kWords) ? nullptr : row;
}

bool IsBranchWord(std::string_view word, int language) {
  const BlockWord* const row = FindBlockWord(word, language);
  return row && !row->goesOnWith.empty();
}

bool GoesOnWith(std::string_view branch, std::string_view block, int language) {
  const BlockWord* const row = FindBlockWord(branch, language);
  return row && HasWord(row->goesOnWith, HasBlocksInAnyCase(language) ? LowerCase(block) : std::string(block));
}

bool BeginsBlock(std::string_view word, int language) {
  const BlockWord* const row = FindBlockWord(word, language);
  return row && row->goesOnWith.empty();
}

bool MayHaveBranches(std::string_view word, int language) {
  return IsBranchWord(word, language) || std::ranges::any_of(kWords, [&](const BlockWord& each) {
           return each.languages(language) && HasWord(each.goesOnWith, word);
         });
}

bool NeedsBraces(std::string_view word, int language) {
  const BlockWord* const row = FindBlockWord(word, language);
  return row && row->end == "}";
}

bool TestsLoop(std::string_view word, int language) {
  const BlockWord* const row = FindBlockWord(word, language);
  return row && HasWord(" until while ", row->word);
}

bool StandsBeforeCondition(std::string_view word, int language) {
  return (IsCppLanguage(language) && word == "constexpr") || (IsJavaScriptLanguage(language) && word == "await");
}

std::string BlockEndedBy(std::string_view word, std::string_view behind, int language) {
  if (EqualsNoCase(word, "end")) return LowerCase(behind);
  const auto* row = std::ranges::find_if(kWords, [&](const BlockWord& each) {
    return each.languages(language) && !each.end.empty() && EqualsNoCase(each.end, word);
  });
  return row == std::end(kWords) ? "" : std::string(row->word);
}
