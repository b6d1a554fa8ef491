#include "entry/words/text_form.h"

#include <algorithm>
#include <cctype>

#include "base/block_words.h"
#include "base/html_tags.h"
#include "base/language_facts.h"
#include "base/modifiers.h"
#include "base/source_tokens.h"
#include "base/words.h"
#include "entry/words/scan.h"
#include "outline/label.h"
#include "outline/markup.h"
#include "outline/node_kinds.h"
#include "outline/node_text.h"
#include "outline/title.h"

bool IsComment(std::string_view text, int language) { return TokensOf(text, language).code.empty(); }
bool IsList(const TextWords& typed) { return typed.isOne && Contains(typed.head, ","); }

namespace {

using enum TypedForm;

bool IsNote(const TextWords& typed) {
  const std::string_view text = typed.text;
  const bool isRemark = typed.mark == 0 && !HasElements(typed.language) && !IsComment(text, typed.language);
  return text.empty() || typed.language == kNone || IsTextLanguage(typed.language) || text.starts_with("%%") ||
         isRemark || text.ends_with(" %%") || FindTitleMark(kHeadBodySeparator, text, typed.language) != text.npos;
}
// A word of a page names an element, "ul", "my-list" or "?php", or it is text.
bool NamesElement(std::string_view word) {
  const bool isOwn = Contains(word, "-") && scan::IsIdentifier(ReplaceAll(word, "-", "_")) && word == LowerCase(word);
  return isOwn || IsHtmlTagName(word) || IsElementOfPages(word) || Contains("_?!", word.substr(0, 1));
}
bool IsTag(const TextWords& typed) { return HasElements(typed.language) && typed.text.starts_with('<'); }
bool IsOfPage(const TextWords& typed) {
  const std::string_view text = typed.text;
  if (!HasElements(typed.language)) return false;
  if (IsTag(typed) || HoldsAttributes(text) || IsTextOfPage(text, typed.language)) return true;
  const bool isPage = typed.language == kHTML || IsPhpLanguage(typed.language);
  const bool areWords = !typed.hasText && !Contains(text, "=") && !Contains(text, "%%") && !ParseTitle(text).hadKind;
  return isPage && areWords &&
         !std::ranges::all_of(Split(text, ","), [](auto& word) { return NamesElement(Trim(word)); });
}
bool IsOnPage(const TextWords& typed) { return HasElements(typed.language); }
bool IsExpressionOfLisp(const TextWords& typed) { return typed.language == kLisp && typed.text.starts_with('('); }
bool IsLisp(const TextWords& typed) { return typed.language == kLisp; }
bool Divides(const TextWords& typed) { return HoldsDivision(typed.text, typed.language); }
bool IsRemark(const TextWords& typed) { return typed.mark == 0 || FindFirstComment(typed.text, typed.language) == 0; }
bool IsStatementWord(const TextWords& typed) { return typed.isOne && StandsAlone(typed.head, typed.language); }
bool IsStatementWithText(const TextWords& typed) {
  if (!IsStatementWord(typed) || !typed.hasText) return false;
  const std::string_view test = TrimLeft(typed.text.substr(typed.mark + 2));
  return HasWord(" return select ", LowerCase(typed.head)) ||
         (EqualsNoCase(typed.head, "do") && TestsLoop(test.substr(0, test.find(' ')), typed.language));
}
bool IsOperator(const TextWords& typed) {
  const std::string_view name = typed.head;
  return IsOperatorSymbol(name.starts_with("operator") ? TrimLeft(name.substr(8)) : name);
}
// "if a > b", where that has brackets
bool IsCondition(const TextWords& typed) {
  const auto [text, language] = std::pair(typed.text, typed.language);
  const size_t size = SizeOfControlWord(text, language);
  std::string_view condition = TrimLeft(text.substr(size));
  const size_t word = std::min(condition.find(' '), condition.size());
  if (StandsBeforeCondition(condition.substr(0, word), language)) condition = TrimLeft(condition.substr(word));
  if (typed.hasText || !(HasBraces | IsPerlLanguage | IsPascalLanguage)(language) || size == 0 || condition.empty() ||
      Contains("(=/", condition.substr(0, 1)) ||
      (IsModifier(text.substr(0, size), language) && Contains(condition, " ")))  // "synchronized int size()"
    return false;
  const std::vector<std::string> code = TokensOf(text, language).code;
  const bool isLabel = code[0] == "case" && std::ranges::count(code, ":") > 0;  // "case 1: return"
  return !isLabel && !AwaitsValue(text) && OpenBrackets(code).empty() && !HasWord(" } ; : and not or ", code.back());
}
bool IsTypedName(const TextWords& typed) {
  const TextPair parts = SplitAt(typed.text, ":");
  const std::string_view type = Trim(parts.after);
  return IsPascalLanguage(typed.language) && scan::IsIdentifier(TrimRight(parts.before)) && !type.empty() &&
         type.find_first_of("=;(") == scan::npos;
}
bool HasKind(const TextWords& typed) {
  const ParsedTitle title = ParseTitle(typed.head);
  const bool isHead = typed.words.size() > 2 && (typed.isLed || typed.language == kSQL);  // "function show ()"
  const bool isCode = typed.head.ends_with(" ()") && (isHead || EndsWithCall(title.rec.name, typed.language));
  return title.hadKind && !isCode && !AwaitsValue(title.rec.name);
}
bool IsRoutine(const TextWords& typed) {
  return HasKind(typed) && !typed.hasText && HasOwnTypes(typed.language) && typed.head.ends_with(" ()") &&
         IsNameWord(ParseTitle(typed.head).rec.name);
}
bool IsAddress(const TextWords& typed) { return HoldsAddress(typed.head) && typed.areNames; }
bool IsLineOfSheet(const TextWords& typed) {
  return typed.hasText && HasRules(typed.language) && (typed.text.ends_with("//") || !Contains(typed.text, " // "));
}
bool HasTextInSheet(const TextWords& typed) { return typed.hasText && HasRules(typed.language); }
bool IsDirective(const TextWords& typed) { return typed.head.starts_with('#'); }
bool IsDirectiveWithText(const TextWords& typed) {
  return IsDirective(typed) && typed.hasText && typed.isOne && !HasWord(" #else #endif #endregion ", typed.head);
}
bool HoldsSigns(const TextWords& typed) {
  const bool counts = typed.head.starts_with("--") && HasBraces(typed.language);
  return !typed.areNames || counts || typed.head.ends_with(',') ||
         (!typed.isOne && HoldsOperatorWord(typed.words, typed.language));
}
// A comment may follow a statement, while a node's name is followed by its text.
bool HasRemark(const TextWords& typed) {
  if (!typed.hasText) return false;
  const bool isWhole = Contains(";{}),:", typed.head.substr(typed.head.size() - 1)) || !IsNameWord(typed.words.back());
  const bool declares =
      HasOwnTypes(typed.language) && LooksLikeType(Trim(typed.text.substr(typed.mark + 2)), typed.language);
  return isWhole || typed.isLed || (!typed.areNames && !declares);
}
bool HasText(const TextWords& typed) { return typed.hasText; }
bool HasRemarkOfPython(const TextWords& typed) {
  return IsPythonLanguage(typed.language) && Contains(typed.head, " #");
}
bool IsWordOfOutline(const TextWords& typed) {
  return typed.head.size() > 1 && typed.head[0] == '_' && std::islower(static_cast<unsigned char>(typed.head[1]));
}
bool CallsMacro(const TextWords& typed) {
  const std::string& last = typed.words.back();
  return IsCOrCppLanguage(typed.language) && scan::IsMacroName(last) && (!typed.isOne || Contains(last, "_"));
}
bool IsOneName(const TextWords& typed) { return typed.isOne; }
bool DeclaresName(const TextWords& typed) {
  return typed.isLed && HasOwnTypes(typed.language) && IsBuiltinTypeName(typed.words[0], typed.language);
}
bool IsStatement(const TextWords& typed) {
  const std::string& first = typed.words[0];
  const auto isOfBasic = [&](const std::string& word) {  // "Dmi x As Integer", "Edn Sub", "On Error Resume Next"
    return EqualsNoCase(word, "as") || IsDeclaringWord(word, typed.language) || IsKeyword(word, typed.language);
  };
  const bool isNoted = HasOwnTypes(typed.language) && !typed.isOne && first.starts_with('@');
  return isNoted || typed.isLed || HasRules(typed.language) ||
         (!HasBraces(typed.language) && IsKeyword(first, typed.language)) || typed.words.back() == "do" ||
         (IsBasicLanguage(typed.language) && std::any_of(typed.words.begin() + 1, typed.words.end(), isOfBasic));
}
bool NamesTwo(const TextWords& typed) {
  const bool hasType = typed.words.size() == 2 && LooksLikeType(typed.words[0], typed.language);
  return hasType || (CallsWithBlanks(typed.language) && !Contains(typed.words[0], ","));
}

enum Asked : bool { kAlways, kAsName };  // the latter only where a name can be a title or source

struct FormRule {
  Asked asked;
  bool (*fits)(const TextWords&);
  TypedForm form;
};
// The first rule that fits says what the text is. Without one it is a title.
constexpr FormRule kForms[] = {
    {kAlways, IsTag, Source},               // "<p>5 %% off</p>"
    {kAlways, IsNote, Title},               // "%% a note", "x %% why"
    {kAlways, IsOfPage, Source},            // "<p>", "Hello world" in a page
    {kAlways, IsOnPage, Title},             // "p // text"
    {kAlways, IsExpressionOfLisp, Source},  // "(car x)"
    {kAlways, IsLisp, Title},               // "defun"
    {kAlways, Divides, Source},             // "n //= 2"
    {kAlways, IsRemark, Source},            // "// why", "# why"
    {kAlways, IsStatementWithText, Title},  // "return // x", "do // while n < 3"
    {kAlways, IsStatementWord, Source},     // "else", "break // why"
    {kAlways, IsOperator, Title},           // "operator ==", "<"
    {kAlways, IsCondition, Title},          // "if a > b"
    {kAlways, IsTypedName, Title},          // "count: Integer"
    {kAsName, IsRoutine, Name},             // "main ()"
    {kAlways, HasKind, Title},              // "x (in) & // int"
    {kAlways, IsAddress, Title},            // "see http://a.b"
    {kAlways, IsLineOfSheet, Source},       // "color: red; //"
    {kAlways, HasTextInSheet, Title},       // "color // red"
    {kAlways, IsDirectiveWithText, Title},  // "#include // <a.h>"
    {kAlways, IsDirective, Source},         // "#include <a.h>"
    {kAlways, HasRemark, Source},           // "x = 5; // why"
    {kAlways, HasText, Title},              // "x // int"
    {kAlways, HoldsSigns, Source},          // "x = 5", "--x", "x is None"
    {kAlways, HasRemarkOfPython, Source},   // "stop # now"
    {kAlways, CallsMacro, Source},          // "MAX_SIZE"
    {kAlways, IsWordOfOutline, Title},      // "_note"
    {kAlways, IsList, Title},               // "a, b"
    {kAsName, IsOneName, Name},             // "show"
    {kAsName, DeclaresName, Name},          // "int x"
    {kAlways, IsStatement, Source},         // "return x", "Dim x", "@Id @GeneratedValue"
    {kAsName, NamesTwo, Name},              // "Point p", "puts x"
};

TypedForm FormOf(const TextWords& typed, bool mayBeName) {
  const auto* const rule = std::ranges::find_if(
      kForms, [&](const FormRule& each) { return (mayBeName || each.asked == kAlways) && each.fits(typed); });
  return rule == std::end(kForms) ? Title : rule->form;
}

}  // namespace

bool HoldsWords(const TextWords& typed) {
  const TitleParts parts = SplitTypedTitle(GetTitleHead(typed.text), typed.language);
  return !parts.words.empty() && IsTitleOfRow(parts, typed.language) &&
         !IsOfPage({.text = parts.Name(), .language = typed.language});
}

TypedForm FormOf(std::string_view text, int language) {
  return FormOf(TextWords{.text = Trim(text), .language = language}, true);
}
TypedForm FormOfNoName(const TextWords& typed) { return FormOf(typed, false); }
