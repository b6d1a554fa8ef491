#include "base/keywords.h"

#include <algorithm>
#include <iterator>
#include <unordered_map>

#include "base/language_facts.h"
#include "base/text.h"
#include "base/words.h"

namespace {

// Each letter is a vocabulary that holds the keyword. Which one a language has stands in its row of Languages:
// B general, C the C family, S C#, J Java, W pages and their scripts, P Perl, Y Python, R Ruby, L LSL, V Basic.
struct KeywordRow {
  std::string_view word;
  Keyword code;
  std::string_view vocabularies;
};

// In the order of their characters.
constexpr KeywordRow kKeywords[] = {
    // clang-format off
    {"#const", kwHashConst, "BCSV"},
    {"#define", kwHashDefine, "BCSV"},
    {"#elif", kwHashElif, "BCSV"},
    {"#else", kwHashElse, "BCSV"},
    {"#elsif", kwHashElif, "BCSV"},
    {"#endif", kwHashEndif, "BCSV"},
    {"#error", kwHashError, "BCS"},
    {"#if", kwHashIf, "BCSV"},
    {"#ifdef", kwHashIfDef, "BCS"},
    {"#ifndef", kwHashIfNDef, "BCS"},
    {"#include", kwInclude, "BCS"},
    {"#line", kwHashLine, "BCS"},
    {"#pragma", kwHashPragma, "BCS"},
    {"#undef", kwHashUndef, "BCS"},
    {"$define", kwHashDefine, "B"},
    {"$else", kwHashElse, "B"},
    {"$endif", kwHashEndif, "B"},
    {"$if", kwHashIf, "B"},
    {"$ifdef", kwHashIfDef, "B"},
    {"$ifndef", kwHashIfNDef, "B"},
    {"$ifopt", kwHashIfOpt, "B"},
    {"$undef", kwHashUndef, "B"},
    {"...", kwEllipsis, "BCSJWPYRV"},
    {"<STDIN>", kwStdin, "P"},
    {"_", kwPlaceholder, "BCSJWPYRVL"},
    {"_bcomment", kwBComment, "BCSJWPYRV"},
    {"_bcomment2", kwBComment, "J"},
    {"_bcomment2", kwBComment2, "BCV"},
    {"_cbcomment", kwCBComment, "BCSJWPYRV"},
    {"_ccomment", kwCComment, "BCSJWPYRV"},
    {"_comment", kwComment, "BCSJWPYRV"},
    {"_commentout", kwCommentOut, "BCSJWPYRVL"},
    {"_continued", kwContinued, "BCSJWV"},
    {"_epattern", kwEPattern, "BCSJWPYRVL"},
    {"_note", kwNote, "BCSJWPYRV"},
    {"_part", kwPart, "BCSJWPYRV"},
    {"_pattern", kwPattern, "BCSJWPYRVL"},
    {"alert", kwAlert, "W"},
    {"alias", kwAlias, "R"},
    {"asm", kwAsm, "BCS"},
    {"begin", kwBegin, "BCSPRV"},
    {"break", kwBreak, "BCSJWPYRV"},
    {"call", kwCall, "BV"},
    {"case", kwCase, "BCSJWPRV"},
    {"catch", kwCatch, "BCSJWRV"},
    {"chop", kwChop, "P"},
    {"class", kwClass, "CS"},
    {"close", kwClose, "P"},
    {"confirm", kwConfirm, "W"},
    {"continue", kwContinue, "BCSJWPYRV"},
    {"declare", kwDeclare, "BV"},
    {"default", kwDefault, "BCSJWPRLV"},
    {"defined?", kwDefined, "R"},
    {"defint", kwDefint, "BV"},
    {"defstr", kwDefstr, "BV"},
    {"die", kwDie, "P"},
    {"do", kwDo, "BCSJWPRLV"},
    {"dountil", kwDoUntil, "BV"},
    {"dowhile", kwDoWhile, "BCSLV"},
    {"elif", kwElseIf, "Y"},
    {"else", kwElse, "BCSJWPYRLV"},
    {"elseif", kwElseIf, "BCSJWPRLV"},
    {"elsif", kwElseIf, "BCSJWPRLV"},
    {"end", kwEnd, "BCSJWPRV"},
    {"ensure", kwEnsure, "R"},
    {"enum", kwEnum, "BCS"},
    {"except", kwExcept, "BCSJWPYV"},
    {"exit", kwExit, "BCJWPYRV"},
    {"exports", kwExports, "BPV"},
    {"extern", kwExtern, "BCSPV"},
    {"fail", kwFail, "R"},
    {"finalization", kwFinalization, "B"},
    {"finally", kwFinally, "BSJWYRV"},
    {"for", kwFor, "BCSJWPYRLV"},
    {"foreach", kwForEach, "BPRV"},
    {"friend", kwFriend, "BCS"},
    {"from", kwFrom, "Y"},
    {"gets", kwGets, "CS"},
    {"goto", kwGoto, "BCSJWPV"},
    {"if", kwIf, "BCSJWPYRLV"},
    {"implementation", kwImplementation, "BJ"},
    {"import", kwImport, "BJWPY"},
    {"include", kwInclude, "R"},
    {"inherited", kwInherited, "BCSP"},
    {"inherits", kwInherits, "V"},
    {"initialization", kwInitialization, "B"},
    {"interface", kwInterface, "B"},
    {"jump", kwJump, "L"},
    {"last", kwLast, "P"},
    {"library", kwLibrary, "BP"},
    {"namespace", kwNamespace, "BCS"},
    {"next", kwNext, "PRV"},
    {"no", kwNo, "P"},
    {"onerror", kwOnError, "BV"},
    {"open", kwOpen, "P"},
    {"option", kwOption, "BWV"},
    {"or", kwOr, "BPRV"},
    {"pack", kwPack, "BPV"},
    {"package", kwPackage, "BJWPV"},
    {"print", kwPrint, "PYR"},
    {"printf", kwPrintf, "CS"},
    {"program", kwProgram, "BJ"},
    {"prompt", kwPrompt, "W"},
    {"property", kwProperty, "BV"},
    {"raise", kwRaise, "YR"},
    {"record", kwRecord, "BV"},
    {"redim", kwRedim, "BV"},
    {"redo", kwRedo, "PR"},
    {"repeat", kwRepeat, "BJWPV"},
    {"require", kwRequire, "PR"},
    {"rescue", kwRescue, "R"},
    {"resume", kwResume, "V"},
    {"retry", kwRetry, "R"},
    {"return", kwReturn, "BCSJWPYRLV"},
    {"reverse", kwReverse, "P"},
    {"split", kwSplit, "P"},
    {"state", kwState, "L"},
    {"static", kwStatic, "BCSJWV"},
    {"struct", kwStruct, "BCSV"},
    {"switch", kwSwitch, "BCSJWPRV"},
    {"synchronized", kwSynchronized, "BJWV"},
    {"throw", kwThrow, "BCSJWV"},
    {"throws", kwThrows, "BCSJWV"},
    {"try", kwTry, "BCSJWYV"},
    {"typedef", kwTypeDef, "BCS"},
    {"union", kwUnion, "BCS"},
    {"unless", kwUnless, "BJWPRV"},
    {"until", kwUntil, "BJWPRV"},
    {"use", kwUse, "BCSJWPV"},
    {"uses", kwUses, "BCSJWV"},
    {"using", kwUsing, "BCSJWV"},
    {"when", kwWhen, "R"},
    {"while", kwWhile, "BCSJWPYRLV"},
    {"with", kwWith, "BV"},
    {"yield", kwYield, "R"},
    // clang-format on
};
static_assert(std::ranges::is_sorted(kKeywords, {}, &KeywordRow::word));

// The rows whose words begin with a character go from its entry to the next one's. Generating asks for the keyword of
// each name many times.
constexpr auto kRowsByLetter = [] {
  std::array<uint8_t, 129> rows{};
  size_t row = 0;
  for (size_t letter = 0; letter < rows.size(); ++letter) {
    while (row < std::size(kKeywords) && static_cast<size_t>(kKeywords[row].word[0]) < letter) ++row;
    rows[letter] = static_cast<uint8_t>(row);
  }
  return rows;
}();
static_assert(std::size(kKeywords) < 256);

Keyword FindKeyword(std::string_view name, int language) {
  const char vocabulary = Languages[static_cast<size_t>(std::clamp<int>(language, 0, kLanguageCount))].keywords;
  if (!vocabulary || name.empty()) return kNoKeyword;
  const std::string lowered = vocabulary == 'V' ? LowerCase(name) : std::string();
  if (!lowered.empty()) name = lowered;
  const auto letter = static_cast<unsigned char>(name[0]);
  if (letter > 127) return kNoKeyword;
  for (size_t row = kRowsByLetter[letter]; row < kRowsByLetter[letter + 1u]; ++row) {
    const std::string_view word = kKeywords[row].word;
    if (name.size() < word.size() || name[word.size() - 1] != word.back() || !name.starts_with(word)) continue;
    const char behind = name.size() > word.size() ? name[word.size()] : ' ';
    const bool isWhole = behind == ' ' || behind == '<' || behind == ',' || behind == '{' ||
                         (behind == ';' && !IsPythonLanguage(language));
    if (isWhole && kKeywords[row].vocabularies.find(vocabulary) != std::string_view::npos) return kKeywords[row].code;
  }
  return kNoKeyword;
}

}  // namespace

Keyword ClassifyKeyword(std::string_view name, int language) {
  if (HasWordsInAnyCase(language)) {
    const std::string lowered = LowerCase(name);
    if (lowered != name) return ClassifyKeyword(lowered, language);
  }
  if (name.starts_with('i')) {
    if (name.starts_with("implementation")) return kwImplementation;
    if (name.starts_with("initialization")) return kwInitialization;
  }
  return FindKeyword(name, language);
}

namespace {

constexpr WordsOfLanguages kReserved[] = {
    {IsCOrCppLanguage | IsJavaLanguage,
     " break case catch char class const continue default do double else enum false float for goto if int long new "
     "private protected public return short static switch this throw true try void volatile while "},
    {IsCOrCppLanguage,
     " and auto bool delete explicit extern friend inline mutable namespace not operator or register signed "
     "sizeof struct template typedef typename union unsigned using virtual "},
    {IsJavaLanguage,
     " abstract assert boolean byte extends final finally implements import instanceof interface native null package "
     "super synchronized throws transient "},
    {LanguageSet::Of(kCS),
     " abstract as base byte checked decimal delegate event finally fixed foreach implicit in interface internal is "
     "lock null object out override params readonly ref sbyte sealed string uint ulong unchecked unsafe ushort "},
    {IsPythonLanguage,
     " and as assert async await break class continue def del elif else except finally for from global if import in is "
     "lambda nonlocal not or pass raise return try while with yield "},
    {IsVrmlLanguage, " DEF EXTERNPROTO IS PROTO ROUTE TO USE "},
    {IsPhpLanguage,
     " abstract and as break case catch class const continue default do echo else elseif extends final finally fn for "
     "foreach function global if implements instanceof interface namespace new or private protected public return "
     "static switch throw trait try use while yield "},
    {IsJavaScriptLanguage,
     " await break case catch class const continue default delete do else export extends finally for function if "
     "import in instanceof let new return super switch this throw try typeof var void while with yield "},
};

}  // namespace

bool IsReservedWord(std::string_view word, int language) { return HasWord(kReserved, word, language); }

namespace {

constexpr WordsOfLanguages kForeign[] = {
    {IsCOrCppLanguage | IsJavaLanguage | IsWebScriptLanguage | IsCSharpLanguage | LanguageSet::Of(kLSL),
     "asm begin end except gets inherited packed printf program record unless until uses"},
    {IsCOrCppLanguage | IsJavaLanguage | IsJavaScriptLanguage | IsCSharpLanguage | LanguageSet::Of(kLSL),
     "exit global use"},
    {IsCLanguage | LanguageSet::Of(kLSL), "class friend namespace new using"},
    {IsCOrCppLanguage | IsWebScriptLanguage | IsCSharpLanguage, "throws"},
    {IsCSharpLanguage, "friend typedef union"},
    {IsJavaLanguage | IsWebScriptLanguage, "on option repeat using"},
    {IsWebScriptLanguage, "synchronized"},
    {IsJavaScriptLanguage, "echo or"},
    {IsPerlLanguage | IsRubyLanguage, "struct"},
    {IsPerlLanguage, "begin end except exports extern inherited library repeat"},
    {IsPhpLanguage, "alert confirm import package prompt with"},
    {IsPythonLanguage, "asm exit"},
    {IsBasicLanguage,
     "begin except exports extern pack package record repeat struct synchronized throws unless use uses"},
};

struct AnyCase {
  size_t operator()(std::string_view word) const { return word.empty() ? 0 : word.size() * 32 + word[0] % 32; }
  bool operator()(std::string_view a, std::string_view b) const { return EqualsNoCase(a, b); }
};

}  // namespace

bool IsForeignWord(const std::string& word, int language) {
  static const auto languagesOf = [] {
    std::unordered_map<std::string, LanguageSet, AnyCase, AnyCase> found;
    for (const WordsOfLanguages& row : kForeign) {
      for (const std::string& each : Split(row.words, " ")) found[each] = found[each] | row.languages;
    }
    return found;
  }();
  if (word.starts_with("implementation") || word.starts_with("initialization")) return !IsPascalLanguage(language);
  const auto found = languagesOf.find(word);
  const bool isWord = found != languagesOf.end() && (found->first == word || HasWordsInAnyCase(language));
  return isWord && found->second(language);
}
