#include "entry/typed/typed_form.h"

#include <algorithm>
#include <cctype>
#include <string>
#include <vector>

#include "base/block_words.h"
#include "base/html_tags.h"
#include "base/language_facts.h"
#include "base/modifiers.h"
#include "base/query_words.h"
#include "base/same_source.h"
#include "base/source_tokens.h"
#include "base/text.h"
#include "base/words.h"
#include "entry/lines/source_lines.h"
#include "entry/rows/block_ends.h"
#include "entry/rows/written_rows.h"
#include "entry/typed/source_line_entry.h"
#include "entry/words/scan.h"
#include "entry/words/typed_words.h"
#include "outline/file_lines.h"
#include "outline/label.h"
#include "outline/marks_above.h"
#include "outline/markup.h"
#include "outline/node_kinds.h"
#include "outline/node_text.h"
#include "outline/parts.h"
#include "outline/source_scan.h"
#include "outline/title.h"
#include "outline/title_marks.h"
#include "srcgen/source_lines.h"

namespace {

using enum TypedForm;

struct TypedText : TextWords {
  // Where it becomes a new row
  TypedForm anywhere = Title;
  std::string_view line = {};  // with its blanks
  LinePlace at = {};
  const Node* owner = nullptr;
  const EntryState* user = nullptr;  // what was told about it
  bool takesRows = false;

  // The row that it was typed over
  Node* node = nullptr;
  std::string_view shown = {};
};

// --- Over a row

bool KeepsName(const TypedText& typed) {
  return typed.text.starts_with(typed.node->rec.name) && LengthOfTypedName(typed.text, typed.node) > 0;
}

bool IsAsShown(const TypedText& typed) { return typed.text == Trim(typed.shown); }
bool StandsInText(const TypedText& typed) { return !HasSource(typed.language); }
// "Call mother ()" over a text between elements
bool AreWordsOfPage(const TypedText& typed) {
  return IsMarkupLanguage(typed.language) && typed.anywhere == Source && IsTextBlockNode(typed.node) &&
         !typed.text.starts_with(typed.node->title);
}
bool SaysKind(const TypedText& typed) {
  if (AreWordsOfPage(typed)) return false;
  const TitleParts parts = SplitTypedTitle(GetTitleHead(typed.text), typed.language);
  return IsTitleOfRow(parts, typed.language, typed.node->rec.name);
}
bool IsHeadAround(const TypedText& typed) { return SaysHeadAround(typed.text, typed.node); }
bool IsGiven(const TypedText& typed) {
  const bool isArgument =
      (IsArgumentNode(typed.node) && IsFuncOrVirtualNode(typed.node->Parent())) || IsTemplateParamNode(typed.node);
  const bool isRemark = typed.text.starts_with("%%") || IsComment(typed.text, typed.language);
  if (!isArgument || isRemark) return false;
  const bool declares = LooksLikeType(typed.words[0], typed.language) && typed.text.find_first_of("=(") == scan::npos;
  const bool isStatement = typed.text.ends_with('{') || typed.text.starts_with('}') ||
                           (typed.text.ends_with(';') && !declares) || StandsAlone(typed.words[0], typed.language) ||
                           SizeOfControlWord(typed.text, typed.language) > 0;
  return !isStatement && (typed.anywhere == Source || !typed.isOne || typed.text == typed.node->rec.name);
}
bool SaysAttributes(const TypedText& typed) {
  return IsLeafNode(typed.node) && IsMarkupLanguage(typed.language) && HoldsAttributes(typed.text);
}
// "details open", "a href="b.html"" over an element of that name
bool ExtendsElement(const TypedText& typed) {
  const std::string& name = typed.node->rec.name;
  if (!IsMarkupLanguage(typed.language) || IsLeafNode(typed.node) || !typed.text.starts_with(name + " ")) return false;
  const bool mayBeFlags = !IsXmlLanguage(typed.language) && IsElementOfPages(name);
  return HoldsAttributes(TrimLeft(typed.text.substr(name.size())), mayBeFlags);
}
// "first name" over "name ()" of XML, whose elements have any name. As a text it would lose what it holds.
bool RenamesElement(const TypedText& typed) {
  return IsXmlLanguage(typed.language) && IsFuncNode(typed.node) && !typed.node->rec.name.starts_with('_') &&
         !typed.hasText && std::ranges::all_of(typed.words, scan::IsIdentifier);
}
// The row is named like a line of source, and only a word in that is another one: "'a b': 2," over "'a b': 1,".
bool ChangesWord(const TypedText& typed) {
  const auto signsOf = [](std::string_view text) {
    std::string signs(text);
    std::erase_if(signs, [](char c) { return c < 0 || c == '_' || std::isalnum(c); });
    return signs;
  };
  return typed.anywhere == Source && !HoldsSourceLines(typed.node) && !Contains(typed.node->rec.name, "//") &&
         !typed.text.ends_with('{') && FormOf(typed.shown, typed.language) == Source &&
         signsOf(typed.text) == signsOf(Trim(typed.shown));
}
bool DividesRow(const TypedText& typed) {
  const std::string behind(KeepsName(typed) ? typed.text.substr(typed.node->rec.name.size()) : "");
  return HoldsDivision(behind.empty() ? typed.text : "x" + behind, typed.language);
}
bool IsItem(const TypedText& typed) {
  const bool isTitle = ParseTitle(typed.head).rec.kind != nkFunc;  // "{ a: 2 } (in)"
  return !isTitle && HoldsNames(typed.owner) && (typed.head.ends_with(',') || Contains(typed.head, ": "));
}
bool SaysText(const TypedText& typed) {
  if (typed.text.starts_with("//")) return typed.node->rec.name.empty();
  const size_t mark = FindTitleMark(" // ", typed.text, typed.language);
  std::string_view name = typed.text.substr(0, mark);
  if (name.ends_with('>')) name = name.substr(0, name.find('<'));  // "Box<T>"
  return mark != typed.text.npos && (name == "()" || IsNameOfRow(name, typed.language));
}
// The brackets behind the name are those of a call or an empty list: "x = f", "a ? b :", "if f", "return go" over "go
// ()".
bool CallsAgain(const TypedText& typed, std::string_view name) {
  constexpr std::string_view kTakesValue = " await co_await co_return co_yield echo print raise return throw yield ";
  const bool takesCall = HasWord(kTakesValue, typed.words[0]) && name.ends_with(" " + typed.node->rec.name);
  return takesCall || AreWordsOfPage(typed) || AwaitsValue(name) || EndsWithCall(name, typed.language) ||
         SizeOfControlWord(name, typed.language) > 0;
}
bool KeepsHalf(const TypedText& typed) {
  const std::string_view behind = typed.shown.substr(typed.node->rec.name.size());  // " (out) // int"
  const size_t text = std::min({behind.find(" // "), behind.find(kHeadBodySeparator), behind.size()});
  const auto isKept = [&](std::string_view part, std::string_view line) {
    if (part.empty() || line.size() <= part.size() || !line.ends_with(part)) return false;
    return part != NodeKindSuffixes[nkFunc] || !CallsAgain(typed, line.substr(0, line.size() - part.size()));
  };
  const size_t mark = text < behind.size() ? FindTitleMark(" // ", typed.text, typed.language) : typed.text.npos;
  return KeepsName(typed) || isKept(behind.substr(0, text), typed.text.substr(0, mark)) ||
         isKept(behind.substr(text), typed.text);
}
// "do {" says nothing of the test at the loop's end, and "SELECT" nothing of its query.
bool IsWordOfFirstLine(const TypedText& typed) {
  if (typed.language == kSQL) return EqualsNoCase(typed.text, typed.node->rec.name) && IsOpenQuery(typed.text);
  return typed.node->rec.name == "do" && HasWord(" do do{ ", ReplaceAll(typed.text, " ", ""));
}
bool TestsLoop(const TypedText& typed) {
  return HasWord(" do until while ", typed.node->rec.name) && !PostTestOf(typed.text, typed.language).empty();
}
bool IsHeadOfBranch(const TypedText& typed) {
  return typed.text.starts_with('}') && IsBranchWord(FirstWordOf(TrimLeft(typed.text.substr(1))), typed.language);
}
bool IsItsSource(const TypedText& typed) {
  const std::string written(Trim(WrittenBy(typed.node, typed.node, true)));
  const std::string_view first = std::string_view(written).substr(0, written.find('\n'));
  if (typed.text == TrimRight(first) || first == std::string(typed.text) + " {")
    return true;  // also of a text over several lines
  if (IsMarkupLanguage(typed.language)) {
    const bool isTag = typed.text.starts_with('<') && (typed.text.ends_with('>') || typed.text == "<?php");
    return isTag && written.starts_with(typed.text);
  }
  SourceTokens line = TokensOf(typed.text, typed.language);
  if (line.code.size() > 1 && line.code[0] == "}") line.code.erase(line.code.begin());  // that of the block before it
  return Writes(typed.node, typed.node, typed.node, line, typed.language);
}
// "typede struct node" over "typedef struct node {", "reutrn [" over "return [ 1, 2 ];"
bool IsMistyped(const TypedText& typed) {
  const std::string written(Trim(WrittenBy(typed.node, typed.node, true)));
  const std::string& name = typed.node->rec.name;  // "begin" and "Get" are none
  const bool isQuery = typed.language == kSQL,
             isNamed = !HoldsSourceLines(typed.node) && !IsBlockWord(name, typed.language) && !isQuery;
  if (typed.anywhere == Name && isNamed) return false;
  const size_t end = EndOfMistyped(typed.text, written);
  return ::IsMistyped(typed.text, written, typed.language) ||
         (end != written.npos && (isQuery || written[end] == '\n' || written.substr(end).starts_with(" {") ||
                                  !OpenBrackets(TokensOf(typed.text, typed.language).code).empty()));
}
bool NamesElement(const TypedText& typed) {
  const bool isOverText = IsTextBlockNode(typed.node) && Contains(typed.shown, kHeadBodySeparator);  // all of it
  return IsMarkupLanguage(typed.language) && !isOverText && scan::IsIdentifier(ReplaceAll(typed.text, "-", "_"));
}
bool NamesMember(const TypedText& typed) {
  const std::string_view name = TrimLeft(typed.head.substr(typed.words[0] == "await" ? 5 : 0));
  const size_t call = name.rfind(").");
  return call != name.npos && scan::IsIdentifier(name.substr(call + 2)) &&
         FindAssignmentSeparator(name, typed.language).kind == SeparatorKind::None;
}
// Words that do and declare nothing, where statements have signs.
bool SaysWords(const TypedText& typed) {
  const bool mayBe = HasBraces(typed.language) && !typed.isOne && !typed.isLed && typed.anywhere != Title;
  if (!mayBe || typed.text.starts_with('<') || typed.text.starts_with("template ")) return false;  // a tag
  const char first = typed.words[1][0], last = typed.text.back();
  const bool isVariable = !(first >= 'A' && first <= 'Z') && IsPartOfName(last);  // "Point p", but not "Call Ann"
  const bool declares = typed.anywhere == Name && (IsLeafNode(typed.node) || isVariable);
  const bool isCall = first == '(' && last == ')' && typed.words[0] == typed.node->rec.name &&
                      !typed.node->text.empty();  // "show (b)" over "show () // a"
  return !declares && !isCall && !HoldsSignOfCode(typed.head, typed.language);
}
// "@cached" over a routine, which it marks
bool IsMarkAlone(const TypedText& typed) {
  return typed.text.starts_with('@') && HasMarks(typed.language) && !typed.node->rec.name.starts_with('@');
}
bool SaysMore(const TypedText& typed) {
  if (typed.anywhere != Name) return false;
  const bool isCall = IsBasicLanguage(typed.language) && IsLeafNode(typed.node) && Contains(typed.text, ".");
  return isCall || (Contains(typed.text, " ") && (HasOwnTypes | CallsWithBlanks)(typed.language));
}

// --- At a place

bool EndsItsBlock(const TypedText& typed) { return EndsBlock(typed.text, typed.language); }
bool HasWordsBehind(const TypedText& typed) { return HoldsWords(typed); }
bool GoesOn(const TypedText& typed) { return !typed.takesRows && GoesOnWithTyped(typed.at, typed.line); }
// All is a rule of a style sheet that stands outside of one, but for "h1,", with which the next line goes on, and rules
// with their braces.
bool IsSelector(const TypedText& typed) {
  const bool isRule = typed.text.find_first_of("{};") != typed.text.npos || typed.text.ends_with(',');
  return IsStyleSheetLanguage(typed.language) && MayNameRule(typed.text, typed.owner) && !isRule;
}
bool DeclaresAttribute(const TypedText& typed) {
  return typed.user->leaf && IsInAttListNode(typed.owner) && typed.anywhere != Title;
}
bool IsAttribute(const TypedText& typed) {
  const bool isLeaf = typed.node ? IsLeafNode(typed.node) : typed.user->leaf;
  return isLeaf && IsMarkupLanguage(typed.language) && !typed.text.starts_with('<') && !HoldsAttributes(typed.text);
}
// In a world no name begins as a value does.
bool IsValueOfWorld(const TypedText& typed) {
  return IsVrmlLanguage(typed.language) && typed.text.find_first_of("+-.0123456789\"") == 0;
}
// A word between two tags, where names would be elements.
bool IsBetweenTags(const TypedText& typed) {
  return IsXmlLanguage(typed.language) && typed.at.Parent()->awaits == Awaits::Lines && typed.areNames &&
         !typed.hasText && !typed.takesRows;
}
// "RED // for errors" in an enumeration, where nothing has a type.
bool IsElementWithRemark(const TypedText& typed) {
  const size_t mark = FindTitleMark(" // ", typed.text, typed.language);
  return mark != typed.text.npos && typed.anywhere == Title && HoldsNames(typed.owner) &&
         !ParseTitle(typed.text.substr(0, mark)).hadKind && !typed.text.substr(mark + 4).starts_with(' ');
}

bool IsAnyName(const TypedText& typed) { return typed.anywhere == Name; }
bool IsChosenName(const TypedText& typed) {
  return IsAnyName(typed) && (typed.takesRows || typed.user->Kind() != nkFunc || typed.user->signs);
}
bool HasTypeAbove(const TypedText& typed) {
  const Node* const before = IsCOrCppLanguage(typed.language) && IsAnyName(typed) ? typed.at.Before() : nullptr;
  if (!before || !before->text.empty()) return false;
  const bool isType = IsBuiltinTypeName(before->rec.name, typed.language) || Contains(before->rec.name, "::");
  return isType && ParseTitle(typed.text).hadKind;
}
bool IsWholeName(const TypedText& typed) { return IsAnyName(typed) && ParseTitle(typed.text).hadKind; }
bool NamesType(const TypedText& typed) {
  const bool isTypeOfC = typed.text.find_last_of("*&") == typed.text.size() - 1 || typed.text.ends_with("_t");
  return IsAnyName(typed) && HasOwnTypes(typed.language) &&
         (Contains(typed.text, " ") || (isTypeOfC && IsCOrCppLanguage(typed.language)) ||
          IsBuiltinTypeName(typed.text, typed.language) || IsModifier(typed.text, typed.language));
}
bool IsElement(const TypedText& typed) {
  return (IsAnyName(typed) || (IsList(typed) && !typed.takesRows)) && HoldsNames(typed.owner);
}
bool IsVariable(const TypedText& typed) {
  return IsAnyName(typed) && IsPhpLanguage(typed.language) && typed.text.starts_with('$') &&
         !Contains(typed.text, "->");
}
bool IsAccessor(const TypedText& typed) {
  const bool mayBeOne = IsBasicLanguage(typed.language) ||  // where nothing else has such a name
                        (IsCSharpLanguage(typed.language) && HoldsSourceLines(typed.owner));
  return IsAnyName(typed) && mayBeOne && IsAccessorWord(typed.text, typed.language);
}
// What stands there runs, in Ruby in a class as well: "extend Forwardable".
bool IsCalled(const TypedText& typed) {
  return IsRubyLanguage(typed.language) || !IsDeclaredBelow(typed.owner) ||
         IsCalledAtTop(typed.text, typed.owner, typed.language);
}
// "    raise" of Python, whose blanks tell where it stands
bool HasBlanks(const TypedText& typed) {
  return IsAnyName(typed) && IsPythonLanguage(typed.language) && typed.line.starts_with(' ');
}
bool CallsMember(const TypedText& typed) {
  const bool isPlain = scan::IsIdentifier(typed.text) && typed.text.find_first_of(".$") == typed.text.npos;
  const bool isGiven = typed.words.size() > 1 && CallsWithBlanks(typed.language) &&
                       std::isdigit(static_cast<unsigned char>(typed.words[1][0]));  // "PRINT 1"
  return IsAnyName(typed) && !isPlain && (isGiven || IsCalled(typed));
}
// "puts", in a language whose calls have no brackets: what it is given can stand above it or come with the next line.
// Where the row above is such a value, a name is whole.
bool MayTakeValues(const TypedText& typed) {
  if (!IsAnyName(typed) || !CallsWithBlanks(typed.language) || IsInNode(typed.at.Before()) || typed.text == "new")
    return false;
  const bool isBuiltin = IsPerlBuiltinName(typed.text) || HasWord(" p puts ", typed.text);
  return IsCalled(typed) && (typed.owner->Parent() || isBuiltin);  // at the top "setup" is a routine
}

// --- All of them

enum Asked : uint8_t { kNew = 1, kOver = 2, kPlaced = kNew | kOver };

struct FormRule {
  Asked asked;  // who it is for
  bool (*fits)(const TypedText&);
  TypedForm form;
};
// The first rule that fits says what the text is. Without one it is what it would be anywhere.
constexpr FormRule kForms[] = {
    // What is typed over a row is a title for as long as it can be one.
    {kOver, IsAsShown, Shown},            // "x // int" over "x (out) // int"
    {kOver, StandsInText, RowTitle},      // "for Anna" in a note, or where no source is written
    {kOver, IsWordOfFirstLine, Shown},    // "do {" over "do () // while y"
    {kOver, SaysKind, RowTitle},          // "k (out) // int", "area () do this"
    {kOver, IsHeadAround, Source},        // "void draw(long n)" over "n (in) & // int"
    {kOver, IsGiven, Argument},           // "long n" over "n (in) & // int", "x + 1" over "x (in) &"
    {kOver, SaysAttributes, Source},      // "class="a" hidden" over "class (out)"
    {kOver, IsAttribute, RowTitle},       // "required autofocus"
    {kOver, ExtendsElement, RowTitle},    // "details open"
    {kOver, RenamesElement, RowTitle},    // "first name" over "name ()"
    {kOver, ChangesWord, RowTitle},       // "'a b': 2," over "'a b': 1,"
    {kOver, DividesRow, Source},          // "half = size // 2" in Python
    {kOver, IsItem, Source},              // "a: 2, // why" in an object
    {kOver, SaysText, RowTitle},          // "return // x"
    {kOver, KeepsHalf, RowTitle},         // "a > b // int" over "a > c (out) // int"
    {kOver, TestsLoop, Source},           // "} while (x);" over "do () // while y"
    {kOver, IsHeadOfBranch, Source},      // "} catch (e)"
    {kPlaced, EndsItsBlock, EndOfBlock},  // "}", "end"
    {kOver, IsItsSource, Shown},          // "int x;" over "x (out) // int"
    {kOver, IsMistyped, Source},          // "typede struct node"
    {kNew, GoesOn, Source},               // "2);" behind "draw(1,"
    {kNew, HasWordsBehind, Title},        // "area () do this"
    {kPlaced, IsSelector, Title},         // "#top", "h1, .menu > li"
    {kNew, DeclaresAttribute, Source},    // "id ID #REQUIRED"
    {kNew, IsAttribute, Title},           // "width", "5%"
    {kNew, IsValueOfWorld, Source},       // "0, 1, 2, -1"
    {kNew, IsBetweenTags, Source},        // "Emma" behind "<title>"
    {kNew, IsElementWithRemark, Source},  // "RED // why" in an enumeration
    {kOver, NamesElement, Title},         // "other" over "ul ()"
    {kOver, NamesMember, RowTitle},       // "super().close // b" over "super().open () // a"

    // Names can be a title or source: their place tells.
    {kOver, SaysWords, RowTitle},   // "Meeting 10:30", "Call Ann"
    {kOver, IsMarkAlone, Source},   // "@cached"
    {kOver, SaysMore, Source},      // "int x", "puts x", "box.Show"
    {kNew, IsChosenName, Title},    // "x", for a variable
    {kNew, HasTypeAbove, Source},   // "main ()" behind "int"
    {kNew, IsWholeName, Title},     // "main ()"
    {kNew, NamesType, Source},      // "int x", "int", "static"
    {kNew, IsElement, Source},      // "RED", "RED, GREEN" in an enumeration
    {kNew, IsVariable, Title},      // "$total"
    {kNew, HasBlanks, Source},      // "    raise" in Python
    {kNew, IsAccessor, Source},     // "get" below "public int Size {"
    {kNew, CallsMember, Source},    // "a.b"
    {kNew, MayTakeValues, Source},  // "puts" above "'a'"
    {kPlaced, IsAnyName, Title},    // "show"
};

TypedForm FormOf(const TypedText& typed, Asked asked) {
  const auto* const rule =
      std::ranges::find_if(kForms, [&](const FormRule& each) { return (each.asked & asked) && each.fits(typed); });
  return rule == std::end(kForms) ? FormOfNoName(typed) : rule->form;
}

}  // namespace

TypedForm FormOfNew(std::string_view typed, LinePlace at, const EntryState& state, bool takesRows) {
  const int language = LanguageOfLine(at);
  if (HoldsFileLines(at.Parent(), typed)) return Source;
  TypedText text{{.text = Trim(typed), .language = language}, FormOf(typed, language)};
  text.line = typed;
  text.at = at;
  text.owner = OwnerOfLines(at.Parent());
  text.user = &state;
  text.takesRows = takesRows;
  return FormOf(text, kNew);
}

TypedForm FormOfRetyped(std::string_view typed, Node* node, std::string_view shown) {
  const int language = LanguageOfLine({Place::Before, node});
  const bool isOfRow = !node->text.empty() && typed.starts_with(node->rec.name);  // "_text //  %% one ..."
  if (!isOfRow && IsFileLine(node)) return typed == shown ? Shown : Source;
  std::string line(typed);
  const bool isBelowRemark = !TakeRemarksAbove(line, language).empty();
  TypedText text{{.text = Trim(line), .language = language}, FormOf(line, language)};
  text.owner = OwnerOfLines(node->Parent());
  text.node = node;
  text.shown = shown;
  const TypedForm form = FormOf(text, kOver);
  const bool isTitle = form == RowTitle && !IsMarkupLanguage(language);
  return isBelowRemark && (form == Shown || isTitle) ? Source : form;  // no title says the remark
}

bool SaysHeadAround(std::string_view line, const Node* part) {
  const Node* const around = part->Parent();
  const bool isTaken = IsArgumentNode(part) && IsFuncOrVirtualNode(around) && IsDeclaredBelow(around->Parent());
  const bool saysName = !around->rec.name.empty() && Contains(line, around->rec.name + "(");
  return (isTaken || IsTemplateParamNode(part)) && (saysName || line.starts_with("template"));
}

bool HoldsSource(std::string_view lines, int language) {
  std::vector<std::string> all = Lines(Trim(lines));
  if (IsPythonLanguage(language)) {  // of whose statements a line may end as a title does: "(a if b else ()"
    all.clear();
    for (const SourceLine& line : SplitIntoLines(lines, language)) all.push_back(line.text);
  }
  const auto isTitleOfRow = [&](const std::string& line) { return HoldsWords({.text = line, .language = language}); };
  if (std::ranges::all_of(all, isTitleOfRow)) return false;  // "area () do this"
  bool hasSource = false, hasTitle = false;
  for (const std::string& whole : all) {
    const std::string_view line = Trim(whole);
    if (line.empty()) continue;
    const TypedForm form = FormOf(line, language);
    // No outline has such lines, while "return ()" can be one of Perl.
    const bool endsStatement = Contains(";{}", line.substr(line.size() - 1));
    if (form == Source && endsStatement && (HasBraces | IsPerlLanguage)(language)) return true;
    hasTitle = hasTitle || (form == Title && ParseTitle(SplitNodeLine(std::string(line)).title).hadKind);
    const auto [type, name, hasType] = SplitAt(line, " ");
    const bool isNamed = form == Name && hasType && HasOwnTypes(language) && IsBuiltinTypeName(type, language);
    hasSource = hasSource || isNamed || form == Source;
  }
  return hasSource && !hasTitle;
}
