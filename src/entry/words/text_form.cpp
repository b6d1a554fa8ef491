#include "entry/words/text_form.h"

#include "base/block_words.h"
#include "base/html_tags.h"
#include "base/language_facts.h"
#include "base/modifiers.h"
#include "base/words.h"
#include "entry/words/scan.h"
#include "outline/label.h"
#include "outline/markup.h"
#include "outline/node_kinds.h"
#include "outline/node_text.h"
#include "outline/text_scan.h"
#include "outline/title.h"

namespace {

using enum TypedForm;

// A word of a page names an element, "ul", "my-list" or "?php", or it is text.
bool NamesElement(std::string_view word) {
  const bool isOwn = Contains(word, "-") && scan::IsIdentifier(ReplaceAll(word, "-", "_")) && word == LowerCase(word);
  return isOwn || IsHtmlTagName(word) || IsElementOfPages(word) || Contains("_?!", word.substr(0, 1));
}

// "Hello world" typed into a page: no element has such a name.
bool IsTextOfPage(std::string_view text, int language) {
  text = Trim(text);
  if (!IsMarkupLanguage(language) || Contains("_<?!", text.substr(0, 1)) || Contains(text, "%%")) return false;
  const ParsedTitle title = ParseTitle(text);
  if (title.hadKind && scan::IsIdentifier(ReplaceAll(title.rec.name, "-", "_"))) return false;  // "border (out)"
  // "p // text" and "href = "x"" begin with a name, "a href="x"" with an element and its attribute.
  const size_t mark = std::min(text.find(" // "), text.find('='));
  if (text.find('<') < mark || text.find("://") < mark || PosOutsideQuotes("</", text) != scan::npos) return true;
  if (mark != std::string_view::npos) {
    const std::string_view name = TrimRight(text.substr(0, mark));
    const std::vector<std::string> words = Split(name, " ");
    const bool hasKind = std::ranges::any_of(NodeKindSuffixes, [&](auto kind) { return Contains(name, kind); });
    // "a = b + c" is a sum, "a = b;" a statement, "E = mc²" a formula.
    const std::string_view value = text[mark] == '=' ? TrimLeft(text.substr(mark + 1)) : "";
    const bool isQuoted = !value.empty() && Contains("\"'", value.substr(0, 1));
    if (words.size() == 1 && !isQuoted && (value.find_first_of(" ;") != scan::npos || !IsAscii(value))) return true;
    const auto isSign = [](const std::string& word) { return HasWord(" + - * / ", word); };
    if (text[mark] == '=' && !hasKind && std::ranges::any_of(words, isSign)) return true;  // "a - b = c"
    const bool isTitle = words.size() == 1 || hasKind || IsHtmlTagName(words[0]);
    // "$a = 1;" and "f(x) = 1;" are no attributes, but "(click)="go()"" is one.
    return !isTitle || words[0].find_first_of("$<{'\"/?") != std::string::npos || words[0].find('(', 1) != scan::npos;
  }
  // "{name}" and "Hello!" name nothing.
  return Contains("$[(", text.substr(0, 1)) || Contains("(.,;!?", text.substr(text.size() - 1)) ||
         text.find_first_of("{}<>@") != std::string_view::npos ||
         std::ranges::any_of(Split(text, ","), [](std::string_view item) { return Contains(Trim(item), " "); });
}

struct Text : TextWords {
  bool IsNote() const {
    const bool isRemark = mark == 0 && !HasElements(language) && !IsComment();
    return text.empty() || language == kNone || IsTextLanguage(language) || text.starts_with("%%") || isRemark ||
           text.ends_with(" %%") || FindTitleMark(kHeadBodySeparator, text, language) != text.npos;
  }
  bool IsTag() const { return HasElements(language) && (text.starts_with('<') || text == "?>"); }
  bool IsOfPage() const {
    if (!HasElements(language)) return false;
    if (IsTag() || HoldsAttributes(text) || IsTextOfPage(text, language)) return true;
    const bool isPage = language == kHTML || IsPhpLanguage(language);
    const bool areWords = !hasText && !Contains(text, "=") && !Contains(text, "%%") && !ParseTitle(text).hadKind;
    return isPage && areWords &&
           !std::ranges::all_of(Split(text, ","), [](auto& word) { return NamesElement(Trim(word)); });
  }
  bool IsOnPage() const { return HasElements(language); }
  bool IsExpressionOfLisp() const { return language == kLisp && text.starts_with('('); }
  bool IsLisp() const { return language == kLisp; }
  bool Divides() const { return HoldsDivision(text, language); }
  bool IsRemark() const { return mark == 0 || FindFirstComment(text, language) == 0; }
  bool IsStatementWord() const {
    if (!isOne || !StandsAlone(head, language)) return false;
    if (!hasText) return true;
    const std::string_view test = TrimLeft(text.substr(mark + 2));
    return !HasWord(" return select ", LowerCase(head)) &&
           !(EqualsNoCase(head, "do") && TestsLoop(test.substr(0, test.find(' ')), language));
  }
  bool IsOperator() const { return IsOperatorSymbol(head.starts_with("operator") ? TrimLeft(head.substr(8)) : head); }
  // "if a > b", where that has brackets
  bool IsCondition() const {
    const size_t size = SizeOfControlWord(text, language);
    std::string_view condition = TrimLeft(text.substr(size));
    const size_t word = std::min(condition.find(' '), condition.size());
    if (StandsBeforeCondition(condition.substr(0, word), language)) condition = TrimLeft(condition.substr(word));
    if (hasText || !(HasBraces | IsPerlLanguage | IsPascalLanguage)(language) || size == 0 || condition.empty() ||
        Contains("(=/", condition.substr(0, 1)) ||
        (IsModifier(text.substr(0, size), language) && Contains(condition, " ")))  // "synchronized int size()"
      return false;
    const std::vector<std::string> code = TokensOf(text, language).code;
    const bool isLabel = code[0] == "case" && std::ranges::count(code, ":") > 0;  // "case 1: return"
    return !isLabel && !AwaitsValue(text) && OpenBrackets(code).empty() && !HasWord(" } ; : and not or ", code.back());
  }
  bool IsTypedName() const {
    const TextPair parts = SplitAt(text, ":");
    const std::string_view type = Trim(parts.after);
    return IsPascalLanguage(language) && scan::IsIdentifier(TrimRight(parts.before)) && !type.empty() &&
           type.find_first_of("=;(") == scan::npos;
  }
  bool HasKind() const {
    const ParsedTitle title = ParseTitle(head);
    const bool isHead = words.size() > 2 && (isLed || language == kSQL);  // "function show ()"
    const bool isCode = head.ends_with(" ()") && (isHead || EndsWithCall(title.rec.name, language));
    return title.hadKind && !isCode && !AwaitsValue(title.rec.name) && MayBeTitle(text, language);
  }
  bool IsRoutine() const {
    return HasKind() && !hasText && HasOwnTypes(language) && head.ends_with(" ()") &&
           IsNameWord(ParseTitle(head).rec.name);
  }
  bool IsAddress() const { return HoldsAddress(head) && areNames; }
  bool IsDirective() const { return head.starts_with('#'); }
  bool HoldsSigns() const {
    const bool counts = head.starts_with("--") && HasBraces(language);
    const bool hasRemark = IsPythonLanguage(language) && Contains(head, " #");
    return !areNames || IsDirective() || counts || hasRemark || head.ends_with(',') ||
           (!isOne && HoldsOperatorWord(words, language));
  }
  // A comment may follow a statement, while a node's name is followed by its text.
  bool HasRemark() const {
    if (!hasText) return false;
    if (HasRules(language)) return text.ends_with("//") || !Contains(text, " // ");  // "color: red; //"
    if (IsDirective()) return !isOne || HasWord(" #else #endif #endregion ", head);  // but not "#include // <a.h>"
    const bool isWhole = Contains(";{}),:", head.substr(head.size() - 1)) || !IsNameWord(words.back());
    const std::string_view behind = Trim(text.substr(mark + 2));
    const size_t gap = behind.find_first_of(" <\n");  // "First term", or another line
    const bool areWords = gap != behind.npos && behind[gap] != '<' && !Contains("*&", behind.substr(gap + 1, 1)) &&
                          !IsBuiltinTypeName(behind, language);
    const bool declares = !areWords && LooksLikeType(behind, language);
    return isWhole || isLed || (!areNames && !declares);
  }
  bool HasText() const { return hasText; }
  bool IsWordOfOutline() const { return head.size() > 1 && head[0] == '_' && head[1] >= 'a' && head[1] <= 'z'; }
  bool CallsMacro() const {
    const std::string& last = words.back();
    return IsCOrCppLanguage(language) && scan::IsMacroName(last) && (!isOne || Contains(last, "_"));
  }
  bool NamesOne() const { return isOne || (isLed && HasOwnTypes(language) && IsBuiltinTypeName(words[0], language)); }
  bool IsStatement() const {
    const std::string& first = words[0];
    const auto isOfBasic = [&](const std::string& word) {  // "Dmi x As Integer", "Edn Sub", "On Error Resume Next"
      return EqualsNoCase(word, "as") || IsDeclaringWord(word, language) || IsKeyword(word, language);
    };
    const bool isNoted = HasOwnTypes(language) && !isOne && first.starts_with('@');
    return isNoted || isLed || HasRules(language) || (!HasBraces(language) && IsKeyword(first, language)) ||
           words.back() == "do" ||
           (IsBasicLanguage(language) && std::any_of(words.begin() + 1, words.end(), isOfBasic));
  }
  bool NamesTwo() const {
    const bool hasType = words.size() == 2 && LooksLikeType(words[0], language);
    return hasType || (CallsWithBlanks(language) && !Contains(words[0], ","));
  }
};

constexpr FormRule<Text> kForms[] = {
    {&Text::IsTag, Source},               // "<p>5 %% off</p>"
    {&Text::IsNote, Title},               // "%% a note", "x %% why"
    {&Text::IsOfPage, Source},            // "<p>", "Hello world" in a page
    {&Text::IsOnPage, Title},             // "p // text"
    {&Text::IsExpressionOfLisp, Source},  // "(car x)"
    {&Text::IsLisp, Title},               // "defun"
    {&Text::Divides, Source},             // "n //= 2"
    {&Text::IsRemark, Source},            // "// why", "# why"
    {&Text::IsStatementWord, Source},     // "else", "break // why", but not "return // x"
    {&Text::IsOperator, Title},           // "operator ==", "<"
    {&Text::IsCondition, Title},          // "if a > b"
    {&Text::IsTypedName, Title},          // "count: Integer"
    {&Text::IsRoutine, Name},             // "main ()"
    {&Text::HasKind, Title},              // "x (in) & // int"
    {&Text::IsAddress, Title},            // "see http://a.b"
    {&Text::HasRemark, Source},           // "x = 5; // why"
    {&Text::HasText, Title},              // "x // int", "#include // <a.h>"
    {&Text::HoldsSigns, Source},          // "x = 5", "--x", "x is None", "#include <a.h>"
    {&Text::CallsMacro, Source},          // "MAX_SIZE"
    {&Text::IsWordOfOutline, Title},      // "_note"
    {&Text::IsList, Title},               // "a, b"
    {&Text::NamesOne, Name},              // "show", "int x"
    {&Text::IsStatement, Source},         // "return x", "Dim x", "@Id @GeneratedValue"
    {&Text::NamesTwo, Name},              // "Point p", "puts x"
};

}  // namespace

bool TextWords::HoldsWords() const {
  const TitleParts parts = SplitTypedTitle(GetTitleHead(text), language);
  return !parts.words.empty() && IsTitleOfRow(parts, language) && MayBeTitle(text, language) &&
         !Text{{parts.Name(), language}}.IsOfPage();
}

TypedForm FormOf(std::string_view text, int language) {
  return FirstThatFits(kForms, Text{{Trim(text), language}}, Title);
}
