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

namespace {

constexpr LanguageSet kSheets = IsStyleSheetLanguage | IsVrmlLanguage | LanguageSet::Of(kSQL);

// What a declaration or a statement begins with, whatever words stand behind it.
constexpr struct {
  LanguageSet languages;
  std::string_view words;
} kLeads[] = {
    {kHasBraces,
     " assert await break class const continue delete enum export function goto import include interface let namespace "
     "new package require "
     "return struct throw trait typedef union use using var yield "},
    {IsPhpLanguage, " echo print "},
    {IsPerlLanguage, " die last local my next no our package redo require return sub use "},
    {IsPythonLanguage,
     " assert async await class def del from global import lambda nonlocal not raise return with yield "},
    {IsRubyLanguage, " alias class def module raise return undef yield "},
    {IsBasicLanguage,
     " class const declare dim end enum event exit function global implements interface module option property redim "
     "select set structure sub type "},
};
bool LeadsStatement(std::string_view word, int language) {
  const std::string lead = IsBasicLanguage(language) ? LowerCase(word) : std::string(word);
  return IsBuiltinTypeName(word, language) ||
         ((kHasBraces | IsBasicLanguage | IsRubyLanguage)(language) && IsModifier(word, language)) ||
         (IsBasicLanguage(language) && IsDeclaringWord(word, language)) ||
         std::ranges::any_of(kLeads,
                             [&](const auto& row) { return row.languages(language) && HasWord(row.words, lead); });
}

// "else", "break": all of a statement, or of the head of a block.
bool IsWholeStatement(std::string_view word, int language) {
  constexpr KeywordSet kWhole{kwBegin,  kwBreak,  kwContinue, kwDefault, kwDo,     kwElse,
                              kwEnsure, kwExcept, kwFinally,  kwRescue,  kwReturn, kwTry};
  constexpr std::string_view kWords = " last next pass redo retry ",
                             kOfTables = " ( / begin commit end go rollback select ";
  if (language == kSQL) return HasWord(kOfTables, LowerCase(word));
  return kWhole(ClassifyKeyword(word, language)) || (!kHasBraces(language) && HasWord(kWords, word));
}

// "x is None", "typeof x": what stands beside them is no list of names.
constexpr struct {
  LanguageSet languages;
  std::string_view words;
} kOperatorWords[] = {
    {IsPythonLanguage, " and as else if in is not or "},
    {IsJavaScriptLanguage, " instanceof typeof void "},
    {IsJavaLanguage | IsPhpLanguage, " instanceof "},
    {IsCSharpLanguage, " as is "},
};
bool HoldsOperatorWord(const std::vector<std::string>& words, int language) {
  return std::ranges::any_of(kOperatorWords, [&](const auto& row) {
    return row.languages(language) &&
           std::ranges::any_of(words, [&](const std::string& word) { return HasWord(row.words, word); });
  });
}

// "if a > b", where the language wants brackets around that: a word of the outline and what it is about.
bool IsPlainCondition(std::string_view text, int language) {
  const size_t size = SizeOfControlWord(text, language);
  const std::string_view condition = TrimLeft(text.substr(size));
  if (!(kHasBraces | IsPerlLanguage | IsPascalLanguage)(language) || size == 0 || condition.empty() ||
      Contains("(=/", condition.substr(0, 1)))
    return false;
  const std::vector<std::string> code = TokensOf(text, language).code;
  const bool isLabel = code[0] == "case" && std::ranges::count(code, ":") > 0;  // "case 1: return"
  return !isLabel && !HasWord(" { } ; , : ", code.back());
}

// "count: Integer", but not "total := 5"
bool IsTypedNameOfPascal(std::string_view text) {
  const TextPair parts = SplitAt(text, ":");
  const std::string_view type = Trim(parts.after);
  return scan::IsIdentifier(TrimRight(parts.before)) && !type.empty() && type.find_first_of("=;(") == scan::npos;
}

// "x", "~Point", "a.b", "Stack::pop", "n->next", "line[80]", "$total", "long?", "http://a.b": no sign in it calls,
// compares or ends anything.
bool IsName(std::string_view word) {
  std::string name(word);
  for (const std::string_view part : {"://", "::", "->", "%d"})
    name = ReplaceAll(name, part, ".");    // "n%d" gets numbers
  if (name.ends_with("--")) return false;  // "i--"
  if (name.size() > 1 && Contains("?!", name.substr(name.size() - 1))) name.pop_back();
  return !name.empty() && name[0] != '[' && name[0] != ']' &&
         name.find_first_of("(){}<>=\"'`;:|?!+%^\\") == scan::npos && name.find_first_not_of("*&/-.$@") != scan::npos;
}

// "a ? b :" before "()", which is an empty list and no sign of a routine then. "operator + ()" is one.
bool AwaitsValue(std::string_view name) {
  const size_t last = name.rfind(' ') + 1;
  const bool isOperator = last > 0 && name.find_first_not_of("+-*/%&|^<>=!~?:,.", last) == scan::npos;
  return name.ends_with('=') || name.ends_with(',') || (isOperator && !name.substr(0, last - 1).ends_with("operator"));
}

std::vector<std::string> WordsOf(std::string_view name) { return Split(ReplaceAll(name, ", ", ","), " "); }

bool BeginsWithComment(std::string_view text, int language) {
  const std::string_view sign = Languages[language].commentStart;
  return text.starts_with("/*") || (!sign.empty() && text.starts_with(sign));
}

// A word of a page names an element, "ul" or "my-list", or it is text.
TypedForm FormOnPage(std::string_view text, int language) {
  const bool isOwn = Contains(text, "-") && text[0] != '.' && scan::IsIdentifier(text.substr(0, 1));
  const bool isWord = (language == kHTML || IsPhpLanguage(language)) && !isOwn && !IsHtmlTagName(text) &&
                      !IsElementOfPages(text) && text[0] != '_' && text.find_first_of(" ,=/?!") == scan::npos;
  return isWord || text.starts_with('<') || IsTextOfPage(text, language, true) ? TypedForm::Source : TypedForm::Title;
}

}  // namespace

bool IsNameOfRow(std::string_view name, int language) {
  if (SizeOfControlWord(std::string(name) + " ", language) == name.size()) return true;  // "else if"
  const std::vector<std::string> words = WordsOf(name);
  const bool isLed = words.size() > 1 && (LeadsStatement(words[0], language) ||
                                          (kTypesFirst(language) && LooksLikeType(words[0], language)));
  return !isLed && std::ranges::all_of(words, IsName);
}

bool HoldsDivision(std::string_view text, int language) {
  text = TrimRight(text.substr(0, FindTitleMark(" %% ", text, language)));
  const size_t mark = (IsPerlLanguage | IsPythonLanguage)(language) ? FindTitleMark("//", text, language) : scan::npos;
  if (mark == 0 || mark == scan::npos) return false;
  const std::vector<std::string> words = WordsOf(TrimRight(text.substr(0, mark)));
  const bool isEnded = text.ends_with(';') || text.ends_with(':') || text.substr(mark).starts_with("//=");
  return words.size() > 1 || !IsName(words[0]) || (isEnded && !IsKeyword(words[0], language));
}

TypedForm FormOf(std::string_view text, int language) {
  using enum TypedForm;
  text = Trim(text);
  if (text.empty() || language == kNone || IsTextLanguage(language) || text.starts_with("%%") ||
      text.ends_with(" %%") || FindTitleMark(" %% ", text, language) != scan::npos)
    return Title;
  if (IsMarkupLanguage(language) || language == kDTD) return FormOnPage(text, language);
  if (language == kLisp) return text.starts_with('(') ? Source : Title;
  if (HoldsDivision(text, language)) return Source;
  const size_t mark = FindTitleMark("//", text, language);
  if (mark == 0 || BeginsWithComment(text, language)) return Source;
  const std::string_view head = TrimRight(text.substr(0, mark));
  const std::vector<std::string> words = WordsOf(head);
  const bool isOne = words.size() == 1, isTitle = mark != scan::npos;
  if (isOne && IsWholeStatement(head, language))
    return isTitle && HasWord(" return select ", LowerCase(head)) ? Title : Source;
  if (isOne && (IsOperatorSymbol(head) || head.starts_with("operator"))) return Title;
  if (words.size() == 2 && words[0] == "operator" && IsOperatorSymbol(words[1])) return Title;
  if (!isTitle && IsPlainCondition(text, language)) return Title;
  if (IsPascalLanguage(language) && IsTypedNameOfPascal(text)) return Title;
  const bool isLed = !isOne && LeadsStatement(words[0], language);
  const bool isHead = words.size() > 2 && head.ends_with(" ()") && (isLed || language == kSQL);  // function show ()
  if (const ParsedTitle title = ParseTitle(head); title.hadKind && !isHead && !AwaitsValue(title.rec.name)) {
    const bool isRoutine =
        !isTitle && kTypesFirst(language) && IsName(title.rec.name) && head.ends_with(" ()");  // main ()
    return isRoutine ? Name : Title;
  }
  if (HoldsAddress(head) && std::ranges::all_of(words, IsName)) return Title;  // "see http://a.b"
  const bool isNamed = std::ranges::all_of(words, IsName) && !head.ends_with(',');
  if (isTitle && kSheets(language)) return text.ends_with("//") || !Contains(text, " // ") ? Source : Title;
  if (head.starts_with('#')) return isTitle && isOne && !HasWord(" #else #endif #endregion ", head) ? Title : Source;
  if (isTitle) {  // A comment may follow a statement, while a node's name is followed by its text.
    const bool isWhole = Contains(";{}),:", head.substr(head.size() - 1)) || !IsName(words.back());
    const bool declares = kTypesFirst(language) && !isLed && LooksLikeType(Trim(text.substr(mark + 2)), language);
    return isWhole || isLed || (!isNamed && !declares) ? Source : Title;  // "x = 5 // int"
  }
  if (!isNamed || (!isOne && HoldsOperatorWord(words, language))) return Source;
  if (IsPythonLanguage(language) && Contains(head, " #")) return Source;  // a remark
  if (head.starts_with('_')) return Title;
  const std::string& last = words.back();
  if (IsCOrCppLanguage(language) && scan::IsMacroName(last) && (!isOne || Contains(last, "_"))) return Source;
  if (isOne) return Contains(head, ",") ? Title : Name;
  if (isLed) return kTypesFirst(language) && IsBuiltinTypeName(words[0], language) ? Name : Source;
  if (kSheets(language) || (!kHasBraces(language) && IsKeyword(words[0], language)) || last == "do" ||
      (IsBasicLanguage(language) && EqualsNoCase(words[1], "as")))
    return Source;
  const bool hasType = words.size() == 2 && LooksLikeType(words[0], language);  // "Point p"
  return hasType || (kCallsWithBlanks(language) && !Contains(words[0], ",")) ? Name : Title;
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

bool HoldsSource(std::string_view lines, int language) {
  bool hasSource = false;
  for (const std::string& line : Lines(lines)) {
    const TypedForm form = FormOf(line, language);
    const bool isTitle = form == TypedForm::Title || (IsMarkupLanguage(language) && !Contains(line, "<"));
    if (isTitle && ParseTitle(SplitNodeLine(std::string(Trim(line))).title).hadKind) return false;
    const auto [type, name, hasType] = SplitAt(Trim(line), " ");
    const bool isNamed =
        form == TypedForm::Name && hasType && kTypesFirst(language) && IsBuiltinTypeName(type, language);
    hasSource = hasSource || isNamed || (form == TypedForm::Source && !Trim(line).empty());
  }
  return hasSource;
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
