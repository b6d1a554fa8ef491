#include "entry/words/typed_words.h"

#include <algorithm>

#include "base/keywords.h"
#include "base/language_facts.h"
#include "base/modifiers.h"
#include "base/statement_terms.h"
#include "base/text.h"
#include "base/words.h"
#include "entry/words/scan.h"
#include "outline/node_kinds.h"
#include "outline/title.h"
#include "outline/title_marks.h"

std::vector<std::string> WordsOf(std::string_view name) { return Split(ReplaceAll(name, ", ", ","), " "); }

bool IsNameWord(std::string_view word) {
  std::string name(word);
  for (const std::string_view part : {"://", "::", "->", "%d"})
    name = ReplaceAll(name, part, ".");    // "n%d" gets numbers
  if (name.ends_with("--")) return false;  // "i--"
  if (name.size() > 1 && Contains("?!", name.substr(name.size() - 1))) name.pop_back();
  return !name.empty() && !Contains("[],", name.substr(0, 1)) &&
         name.find_first_of("(){}<>=\"'`;:|?!+%^\\") == scan::npos && name.find_first_not_of("*&/-.$@") != scan::npos;
}

size_t SizeOfControlWord(std::string_view text, int language) {
  constexpr std::string_view kEverywhere = " for foreach if unless until while ", kElseIf = "else if ";
  constexpr KeywordSet kOthers{kwCase, kwCatch, kwElseIf, kwSwitch, kwSynchronized};
  if (text.starts_with(kElseIf)) return kElseIf.size() - 1;
  const TextPair parts = SplitAt(text, " ");
  const bool isControl = HasWord(kEverywhere, parts.before) || kOthers(ClassifyKeyword(parts.before, language));
  return parts.found && isControl ? parts.before.size() : 0;
}

bool IsNameOfRow(std::string_view name, int language) {
  if (const size_t control = SizeOfControlWord(std::string(name) + " ", language); control > 0)
    return control == name.size();  // "else if", but not "if a"
  const std::vector<std::string> words = WordsOf(name);
  const bool isLed = words.size() > 1 && (LeadsStatement(words[0], language) || LooksLikeType(words[0], language));
  return !isLed && std::ranges::all_of(words, IsNameWord);
}

bool IsTitleOfRow(const TitleParts& title, int language, std::string_view known) {
  const std::string_view words = title.words;
  const bool isCall = !words.empty() &&
                      (Contains(";{}.,:)]|&=>", words.substr(0, 1)) || Contains(";{}", words.substr(words.size() - 1)));
  if (!title.hasKind || isCall) return false;
  const bool goesOn = title.title.ends_with(')') && HoldsOperatorWord(WordsOf(SplitAt(words, " ").before), language);
  const bool isCode = AwaitsValue(title.Name()) || EndsWithCall(title.Name(), language);  // "sum = ()", "sum = f ()"
  const bool isLonger = words.empty() && title.Name().starts_with(std::string(known) + " ") && !isCode;
  return title.Name() == known || isLonger || (!goesOn && IsNameOfRow(title.Name(), language));
}

// "$ages{Ann}", "%ages", "(a, b)": in Perl they are names, too.
static bool IsNameOfPerl(std::string_view word) {
  return Contains("$@%(", word.substr(0, 1)) && ReplaceAll(word, "->", ".").find_first_of("+*/=<>!|^~") == word.npos;
}

bool HoldsDivision(std::string_view text, int language) {
  text = TrimRight(text.substr(0, FindTitleMark(" %% ", text, language)));
  const size_t mark = (IsPerlLanguage | IsPythonLanguage)(language) ? FindTitleMark("//", text, language) : scan::npos;
  if (mark == 0 || mark == scan::npos || ParseTitle(text.substr(0, mark)).hadKind) return false;
  const std::string head(TrimRight(text.substr(0, mark)));
  const std::vector<std::string> words = WordsOf(head);
  const bool isName = words.size() == 1 ? IsNameWord(words[0]) || IsNameOfPerl(words[0]) : head == "else if";
  const bool isEnded = text.ends_with(';') || text.ends_with(':') || text.substr(mark).starts_with("//=");
  return !isName || (isEnded && !IsKeyword(words[0], language) && !IsPerlBuiltinName(words[0]));
}

// What a declaration or a statement begins with, whatever words stand behind it.
constexpr WordsOfLanguages kLeads[] = {
    {HasBraces,
     " assert await break class const continue delete enum export function goto import include interface let namespace "
     "new package require return struct throw trait typedef union use using var yield "},
    {IsJavaLanguage | IsWebScriptLanguage, " extends implements permits "},
    {IsCSharpLanguage, " delegate event explicit fixed implicit record ref "},
    {IsPhpLanguage, " echo print "},
    {IsPerlLanguage, " die last local my next no our package redo require return sub use "},
    {IsPythonLanguage,
     " assert async await class def del from global import lambda nonlocal not raise return with yield "},
    {IsRubyLanguage, " alias class def module raise return undef yield "},
    {IsBasicLanguage, " const declare dim end event exit global implements imports option redim select set "},
};
bool LeadsStatement(std::string_view word, int language) {
  const std::string lead = IsBasicLanguage(language) ? LowerCase(word) : std::string(word);
  return IsBuiltinTypeName(word, language) ||
         ((HasBraces | IsBasicLanguage | IsRubyLanguage)(language) && IsModifier(word, language)) ||
         (IsBasicLanguage(language) && IsDeclaringWord(word, language)) || HasWord(kLeads, lead, language);
}

bool StandsAlone(std::string_view word, int language) {
  constexpr KeywordSet kWhole{kwBegin,  kwBreak,   kwContinue, kwDefault, kwDo,    kwElse, kwEnsure,
                              kwExcept, kwFinally, kwRescue,   kwReturn,  kwThrow, kwTry};
  constexpr std::string_view kWords = " case last next pass redo retry ",
                             kOfTables = " ( / begin commit end go rollback select ";
  if (language == kSQL) return HasWord(kOfTables, LowerCase(word));
  return kWhole(ClassifyKeyword(word, language)) || (!HasBraces(language) && HasWord(kWords, word)) ||
         (IsJavaScriptLanguage(language) && word == "yield");
}

// "x is None", "typeof x": what stands beside them is no list of names.
constexpr WordsOfLanguages kOperatorWords[] = {
    {IsPythonLanguage, " and as else if in is not or "},
    {IsJavaScriptLanguage, " instanceof typeof void "},
    {IsJavaLanguage | IsPhpLanguage, " instanceof "},
    {IsCSharpLanguage, " as is "},
    {IsRubyLanguage, " and do if or rescue unless until while "},
};
bool HoldsOperatorWord(const std::vector<std::string>& words, int language) {
  return std::ranges::any_of(words, [&](const std::string& word) { return HasWord(kOperatorWords, word, language); });
}

bool AwaitsValue(std::string_view name) {
  const size_t last = name.rfind(' ') + 1;
  const bool isOperator = last > 0 && name.find_first_not_of("+-*/%&|^<>=!~?:,.", last) == scan::npos;
  return name.ends_with('=') || name.ends_with(',') || (isOperator && !name.substr(0, last - 1).ends_with("operator"));
}

bool EndsWithCall(std::string_view name, int language) {
  const StatementTerms terms(name, language);
  const size_t sign = terms.Find(" = += -= *= /= .= |= &= &&= ||= := && || ", 1);
  return terms.HasGapBefore(sign) && sign + 1 < terms.Count();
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
