#include "entry/typed/typed_form.h"

#include <algorithm>

#include "base/block_words.h"
#include "base/html_tags.h"
#include "base/language_facts.h"
#include "base/modifiers.h"
#include "base/query_words.h"
#include "base/same_source.h"
#include "base/text.h"
#include "base/words.h"
#include "entry/lines/source_lines.h"
#include "entry/rows/block_ends.h"
#include "entry/rows/written_rows.h"
#include "entry/typed/source_line_entry.h"
#include "entry/words/typed_words.h"
#include "outline/file_lines.h"
#include "outline/marks_above.h"
#include "outline/markup.h"
#include "outline/node_kinds.h"
#include "outline/node_text.h"
#include "outline/parts.h"
#include "outline/source_scan.h"
#include "outline/title.h"
#include "outline/title_marks.h"
#include "srcgen/whole_statement.h"

namespace {

using enum TypedForm;

// Whether a sign shows that the words are a line of source, where statements have some: "x += 5", "f(a)", "Point *p",
// but not "Meeting 10:30" and "50% off".
bool HoldsSignOfCode(std::string_view text, int language) {
  constexpr std::string_view kSigns = " { } ++ -- << >> => :: && || ", kCompare = " == != <= >= === !== ";
  if (Contains("}#@\"'", text.substr(0, 1)) || Contains(":;,(", text.substr(text.size() - 1))) return true;
  if (text.substr(SizeOfControlWord(text, language)).starts_with(" (")) return true;  // "while (x)"
  return std::ranges::any_of(ScanSource(text, language), [&](const SourceToken& token) {
    const std::string_view code = text.substr(token.begin, token.end - token.begin);
    const bool isBehindName = token.begin > 0 && (IsPartOfName(text[token.begin - 1]) || text[token.begin - 1] == '>');
    const bool isBeforeName = token.end < text.size() && IsPartOfName(text[token.end]);
    const bool isOfType = (code == "*" || code == "&") && isBehindName != isBeforeName;  // "Point *p", "Point& p"
    const bool assigns = code.ends_with('=') && !HasWord(kCompare, code);
    return HasWord(kSigns, code) || code.starts_with("/*") || assigns || isOfType ||
           (isBehindName && HasWord(" ( [ < ", code));
  });
}

struct Typed : TextWords {
  LinePlace at;

  // The row that it was typed over
  Node* node = nullptr;
  std::string_view shown = {};

  // Where it becomes a new row
  std::string_view line = {};        // with its blanks
  const EntryState* user = nullptr;  // what was told about it
  bool takesRows = false;

  TypedForm anywhere = FormOf(text, language);
  const Node* owner = OwnerOfLines(at.Parent());  // in whose lines it stands

  // --- Over a row

  bool KeepsName() const { return text.starts_with(node->rec.name) && LengthOfTypedName(text, node) > 0; }

  bool IsAsShown() const {  // also with a sign at its end
    if (!HasSource(language)) return text == Trim(shown);
    const bool isLine = anywhere == Source || IsBlockWord(text, language) || IsAccessorWord(text, language);
    return text == Trim(shown) || text == std::string(Trim(shown)) + ";" ||
           (isLine && text == node->rec.name && node->text.empty());  // "else" over "else ()"
  }
  bool StandsInText() const { return !HasSource(language); }
  // "Call mother ()" over a text between elements
  bool AreWordsOfPage() const {
    return IsMarkupLanguage(language) && anywhere == Source && IsTextBlockNode(node) && !text.starts_with(node->title);
  }
  bool SaysKind() const {
    if (AreWordsOfPage()) return false;
    return IsTitleOfRow(SplitTypedTitle(GetTitleHead(text), language), language, node->rec.name);
  }
  bool IsHeadAround() const { return SaysHeadAround(text, node); }
  bool GoesOnWithValue() const {
    const bool endsOther = text.ends_with(')') && !MatchesBrackets(TokensOf(text, language).code);
    return HasBraces(language) && !isOne && (endsOther || HasWord(" + . ? : && || ", words[0]));
  }
  bool IsGiven() const {
    const bool isArgument = (IsArgumentNode(node) && IsFuncOrVirtualNode(node->Parent())) || IsTemplateParamNode(node);
    const bool isRemark = text.starts_with("%%") || IsComment();
    if (!isArgument || isRemark) return false;
    const bool declares = LooksLikeType(words[0], language) && text.find_first_of("=(") == scan::npos;
    const bool isStatement = text.ends_with('{') || text.starts_with('}') || (text.ends_with(';') && !declares) ||
                             StandsAlone(words[0], language) || SizeOfControlWord(text, language) > 0;
    return !isStatement && (anywhere == Source || !isOne || text == node->rec.name);
  }
  // Its value stays behind another name, but not behind a type: "long n // int".
  bool RenamesGiven() const {
    const std::string_view behind = shown.substr(node->rec.name.size());
    const bool keepsText = behind.starts_with(" // ") && text.ends_with(Trim(behind));
    return keepsText && !LooksLikeType(words[0], language) && IsGiven();
  }
  // "details open", "a href="b.html"" over an element of that name
  bool ExtendsElement() const {
    const std::string& name = node->rec.name;
    if (!IsMarkupLanguage(language) || IsLeafNode(node) || !text.starts_with(name + " ")) return false;
    const bool mayBeFlags = !IsXmlLanguage(language) && IsElementOfPages(name);
    return HoldsAttributes(TrimLeft(text.substr(name.size())), mayBeFlags);
  }
  // "first name" over "name ()" of XML, whose elements have any name. As a text it would lose what it holds.
  bool RenamesElement() const {
    return IsXmlLanguage(language) && IsFuncNode(node) && !node->rec.name.starts_with('_') && !hasText &&
           std::ranges::all_of(words, scan::IsIdentifier);
  }
  // The row is named like a line of source, and only a word in that is another one: "'a b': 2," over "'a b': 1,".
  bool ChangesWord() const {
    const auto signsOf = [](std::string_view text) {
      std::string signs(text);
      std::erase_if(signs, IsPartOfName);
      return signs;
    };
    return anywhere == Source && !HoldsSourceLines(node) && !Contains(node->rec.name, "//") && !text.ends_with('{') &&
           FormOf(shown, language) == Source && signsOf(text) == signsOf(Trim(shown));
  }
  bool DividesRow() const {
    const std::string behind(KeepsName() ? text.substr(node->rec.name.size()) : "");
    return HoldsDivision(behind.empty() ? text : "x" + behind, language);
  }
  bool IsItem() const {
    const bool isTitle = ParseTitle(head).rec.kind != nkFunc;  // "{ a: 2 } (in)"
    return !isTitle && HoldsNames(owner) && (head.ends_with(',') || Contains(head, ": "));
  }
  bool SaysText() const {
    if (text.starts_with("//")) return node->rec.name.empty();
    const size_t end = FindTitleMark(" // ", text, language);
    std::string_view name = text.substr(0, end);
    if (name.ends_with('>')) name = name.substr(0, name.find('<'));  // "Box<T>"
    return end != text.npos && (name == "()" || IsNameOfRow(name, language));
  }
  // The brackets behind the name are those of a call or an empty list: "x = f", "a ? b :", "if f", "return go" over "go
  // ()".
  bool CallsAgain(std::string_view name) const {
    constexpr std::string_view kTakesValue = " await co_await co_return co_yield echo print raise return throw yield ";
    const bool takesCall = HasWord(kTakesValue, words[0]) && name.ends_with(" " + node->rec.name);
    return takesCall || AreWordsOfPage() || AwaitsValue(name) || EndsWithCall(name, language) ||
           SizeOfControlWord(name, language) > 0;
  }
  bool KeepsHalf() const {
    const std::string_view behind = shown.substr(node->rec.name.size());  // " (out) // int"
    const size_t half = std::min({behind.find(" // "), behind.find(kHeadBodySeparator), behind.size()});
    const auto isKept = [&](std::string_view part, std::string_view line) {
      if (part.empty() || line.size() <= part.size() || !line.ends_with(part)) return false;
      return part != NodeKindSuffixes[nkFunc] || !CallsAgain(line.substr(0, line.size() - part.size()));
    };
    const size_t end = half < behind.size() ? FindTitleMark(" // ", text, language) : text.npos;
    return KeepsName() || isKept(behind.substr(0, half), text.substr(0, end)) || isKept(behind.substr(half), text);
  }
  // "do {" says nothing of the test at the loop's end, "SELECT" and "INSERT INTO books" nothing of their query.
  bool IsWordOfFirstLine() const {
    const bool isOpen = IsOpenQuery(text) || StartsWithNoCase(text, "insert into ");
    if (language == kSQL) return EqualsNoCase(text, node->rec.name) && isOpen;
    return node->rec.name == "do" && HasWord(" do do{ ", ReplaceAll(text, " ", ""));
  }
  bool TestsLoop() const { return HasWord(" do until while ", node->rec.name) && !PostTestOf(text, language).empty(); }
  bool IsHeadOfBranch() const {
    return text.starts_with('}') && IsBranchWord(FirstWordOf(TrimLeft(text.substr(1))), language);
  }
  bool IsItsSource() const {
    const std::string written(Trim(WrittenBy(node, node, true)));
    const std::string_view first = std::string_view(written).substr(0, written.find('\n'));
    const bool mayLackBrace = !HoldsSourceLines(node) || HasBraces(language);  // not "while a < 3 {" of Ruby
    if (text == TrimRight(first) || (mayLackBrace && first == std::string(text) + " {"))
      return true;  // also of a text over several lines
    if (IsMarkupLanguage(language)) {
      const bool isTag = text.starts_with('<') && (text.ends_with('>') || text == "<?php");
      return isTag && written.starts_with(text);
    }
    const bool isLine =
        !HoldsSourceLines(node) || first.size() == written.size();  // not "b (code" and the ")" below it
    return isLine && Writes(node, node, node, TokensOf(text, language), language);
  }
  // "typede struct node" over "typedef struct node {", "reutrn [" over "return [ 1, 2 ];"
  bool IsMistyped() const {
    const std::string written(Trim(WrittenBy(node, node, true)));
    const std::string& name = node->rec.name;  // "begin" and "Get" are none
    const bool isQuery = language == kSQL,
               isNamed = !HoldsSourceLines(node) && !IsBlockWord(name, language) && !isQuery;
    if (anywhere == Name && isNamed) return false;
    const auto isBegin = [&](size_t size) { return IsSlipOf(text, std::string_view(written).substr(0, size)); };
    return isBegin(text.size() - 1) || isBegin(text.size()) || isBegin(text.size() + 1);
  }
  bool NamesElement() const {
    const bool isOverText = IsTextBlockNode(node) && Contains(shown, kHeadBodySeparator);  // all of it
    return IsMarkupLanguage(language) && !isOverText && scan::IsIdentifier(ReplaceAll(text, "-", "_"));
  }
  bool NamesMember() const {
    const std::string_view name = TrimLeft(head.substr(words[0] == "await" ? 5 : 0));
    const size_t call = name.rfind(").");
    return call != name.npos && scan::IsIdentifier(name.substr(call + 2)) &&
           FindAssignmentSeparator(name, language).kind == SeparatorKind::None;
  }
  // Words that do and declare nothing, where statements have signs.
  bool SaysWords() const {
    const bool mayBe = HasBraces(language) && !isOne && !isLed && anywhere != Title;
    if (!mayBe || text.starts_with('<') || text.starts_with("template ")) return false;  // a tag
    if (HoldsWord(node->text, words[0])) return false;  // "where n < 3" over "all // from n in list where n < 4"
    if (!IsPartOfName(text[0]) && Contains(node->text, text.substr(0, 2)))
      return false;  // "? 'a'" of "x > 3 ? 'b' : 'c'"
    const char first = words[1][0], last = text.back();
    const bool isVariable = !(first >= 'A' && first <= 'Z') && IsPartOfName(last);  // "Point p", but not "Call Ann"
    const bool declares = anywhere == Name && (IsLeafNode(node) || isVariable);
    const bool isCall = first == '(' && last == ')' && words[0] == node->rec.name &&
                        !node->text.empty();  // "show (b)" over "show () // a"
    return !declares && !isCall && !HoldsSignOfCode(head, language);
  }
  // "@cached", which marks a routine
  bool IsMarkAlone() const {
    return text.starts_with('@') && HasMarks(language) &&
           !(node && node->rec.name.starts_with('@') && node->text.empty() && IsLeafNode(node));
  }
  bool SaysMore() const {
    if (anywhere != Name) return false;
    const bool isCall = IsBasicLanguage(language) && IsLeafNode(node) && Contains(text, ".");
    return isCall || (Contains(text, " ") && (HasOwnTypes | CallsWithBlanks)(language));
  }
  bool IsName() const { return anywhere == Name; }

  // --- At a place

  bool EndsItsBlock() const { return EndsBlock(text, language); }
  bool GoesOn() const { return !takesRows && GoesOnWithTyped(at, line); }
  // All is a rule of a style sheet that stands outside of one, but for "h1,", with which the next line goes on, and
  // rules with their braces.
  bool IsSelector() const {
    const bool isRule = text.find_first_of("{};") != text.npos || text.ends_with(',');
    return IsStyleSheetLanguage(language) && MayNameRule(text, owner) && !isRule;
  }
  bool DeclaresAttribute() const { return user->leaf && IsInAttListNode(owner) && anywhere != Title; }
  bool IsAttribute() const {
    const bool isLeaf = node ? IsLeafNode(node) : user->leaf;
    return isLeaf && IsMarkupLanguage(language) && !text.starts_with('<') && !HoldsAttributes(text);
  }
  // In a world no name begins as a value does.
  bool IsValueOfWorld() const { return IsVrmlLanguage(language) && text.find_first_of("+-.0123456789\"") == 0; }
  // A word between two tags, where names would be elements.
  bool IsBetweenTags() const {
    return IsXmlLanguage(language) && at.Parent()->awaits == Awaits::Lines && areNames && !hasText && !takesRows;
  }
  // "RED, GREEN" and "RED // for errors" in an enumeration, where nothing has a type.
  bool ListsElements() const {
    if (anywhere != Title || !HoldsNames(owner)) return false;
    const size_t end = FindTitleMark(" // ", text, language);
    const bool hasRemark = end != text.npos && !text.substr(end + 4).starts_with(' ');
    return (IsList() && !takesRows) || (hasRemark && !ParseTitle(text.substr(0, end)).hadKind);
  }

  // Blanks tell where a line of Python stands. Before a title nobody types them, but rows of an outline begin with
  // some.
  bool HasBlanks() const {
    const bool isRow = Contains(text, "%%") || SplitTypedTitle(GetTitleHead(text), language).hasKind;
    return IsPythonLanguage(language) && Contains(" \t", line.substr(0, 1)) && !isRow && !IsChosen();
  }

  // --- At a place, where it is a name

  bool IsChosen() const { return takesRows || user->Kind() != nkFunc || user->signs; }
  bool IsWhole() const { return ParseTitle(text).hadKind; }
  bool NamesType() const {
    const bool isTypeOfC = text.find_last_of("*&") == text.size() - 1 || text.ends_with("_t");
    return HasOwnTypes(language) && (Contains(text, " ") || (isTypeOfC && IsCOrCppLanguage(language)) ||
                                     IsBuiltinTypeName(text, language) || IsModifier(text, language));
  }
  bool IsElement() const { return HoldsNames(owner); }
  bool IsVariable() const { return IsPhpLanguage(language) && text.starts_with('$') && !Contains(text, "->"); }
  bool IsAccessor() const {
    const bool mayBeOne = IsBasicLanguage(language) ||  // where nothing else has such a name
                          (IsCSharpLanguage(language) && HoldsSourceLines(owner));
    return mayBeOne && IsAccessorWord(text, language);
  }
  // What stands there runs, in Ruby in a class as well: "extend Forwardable".
  bool IsCalled() const {
    return IsRubyLanguage(language) || !IsDeclaredBelow(owner) || IsCalledAtTop(text, owner, language);
  }
  bool CallsMember() const {
    const bool isPlain = scan::IsIdentifier(text) && text.find_first_of(".$") == text.npos;
    const bool isGiven = words.size() > 1 && IsDigit(words[1][0]);  // "PRINT 1"
    return !isPlain && (isGiven || IsCalled());
  }
  // "puts", in a language whose calls have no brackets: what it is given can stand above it or come with the next line.
  // Where the row above is such a value, a name is whole.
  bool MayTakeValues() const {
    if (!CallsWithBlanks(language) || IsInNode(at.Before()) || text == "new") return false;
    const bool isBuiltin = IsPerlBuiltinName(text) || HasWord(" p puts ", text);
    return IsCalled() && (owner->Parent() || isBuiltin);  // at the top "setup" is a routine
  }
};

// --- All of them

// What is typed over a row is a title for as long as it can be one.
constexpr FormRule<Typed> kRetyped[] = {
    {&Typed::IsAsShown, Shown},          // "x // int" over "x (out) // int"
    {&Typed::StandsInText, RowTitle},    // "for Anna" in a note, or where no source is written
    {&Typed::IsWordOfFirstLine, Shown},  // "do {" over "do () // while y"
    {&Typed::SaysKind, RowTitle},        // "k (out) // int", "area () do this"
    {&Typed::GoesOnWithValue, Source},   // "+ b" over "b + c", "b < 2)" over "if () // a && c < 2"
    {&Typed::IsHeadAround, Source},      // "void draw(long n)" over "n (in) & // int"
    {&Typed::RenamesGiven, RowTitle},    // "{ b } //   {}" over "{ a } (in) & //   {}"
    {&Typed::IsGiven, Argument},         // "long n" over "n (in) & // int", "x + 1" over "x (in) &"
    {&Typed::IsAttribute, RowTitle},     // "required autofocus"
    {&Typed::ExtendsElement, RowTitle},  // "details open"
    {&Typed::RenamesElement, RowTitle},  // "first name" over "name ()"
    {&Typed::ChangesWord, RowTitle},     // "'a b': 2," over "'a b': 1,"
    {&Typed::DividesRow, Source},        // "half = size // 2" in Python
    {&Typed::IsItem, Source},            // "a: 2, // why" in an object
    {&Typed::SaysText, RowTitle},        // "return // x"
    {&Typed::IsMarkAlone, Source},       // "@cached"
    {&Typed::KeepsHalf, RowTitle},       // "a > b // int" over "a > c (out) // int"
    {&Typed::TestsLoop, Source},         // "} while (x);" over "do () // while y"
    {&Typed::IsHeadOfBranch, Source},    // "} catch (e)"
    {&Typed::EndsItsBlock, EndOfBlock},  // "}", "end"
    {&Typed::IsItsSource, Shown},        // "int x;" over "x (out) // int"
    {&Typed::IsMistyped, Source},        // "typede struct node"
    {&Typed::IsSelector, Title},         // "#top", "h1, .menu > li"
    {&Typed::NamesElement, Title},       // "other" over "ul ()"
    {&Typed::NamesMember, RowTitle},     // "super().close // b" over "super().open () // a"
    {&Typed::SaysWords, RowTitle},       // "Meeting 10:30", "Call Ann"
    {&Typed::SaysMore, Source},          // "int x", "puts x", "box.Show"
    {&Typed::IsAccessor, Source},        // "Get"
    {&Typed::IsName, Title},             // "show"
};

// At another place it is what it would be anywhere.
constexpr FormRule<Typed> kNew[] = {
    {&Typed::EndsItsBlock, EndOfBlock},   // "}", "end"
    {&Typed::GoesOn, Source},             // "2);" behind "draw(1,"
    {&Typed::HasBlanks, Source},          // "    retrun x" in Python
    {&Typed::HoldsWords, Title},          // "area () do this"
    {&Typed::IsSelector, Title},          // "#top", "h1, .menu > li"
    {&Typed::DeclaresAttribute, Source},  // "id ID #REQUIRED"
    {&Typed::IsAttribute, Title},         // "width", "5%"
    {&Typed::IsValueOfWorld, Source},     // "0, 1, 2, -1"
    {&Typed::IsBetweenTags, Source},      // "Emma" behind "<title>"
    {&Typed::ListsElements, Source},      // "RED, GREEN" in an enumeration
};

// Names can be a title or source: their place tells.
constexpr FormRule<Typed> kNewNames[] = {
    {&Typed::IsChosen, Title},        // "x", for a variable
    {&Typed::IsWhole, Title},         // "main ()"
    {&Typed::NamesType, Source},      // "int x", "int", "static"
    {&Typed::IsElement, Source},      // "RED" in an enumeration
    {&Typed::IsVariable, Title},      // "$total"
    {&Typed::IsAccessor, Source},     // "get" below "public int Size {"
    {&Typed::IsMarkAlone, Source},    // "@cached"
    {&Typed::CallsMember, Source},    // "a.b"
    {&Typed::MayTakeValues, Source},  // "puts" above "'a'"
};

}  // namespace

TypedForm FormOfNew(std::string_view typed, LinePlace at, const EntryState& state, bool takesRows) {
  const int language = LanguageOfLine(at);
  if (HoldsFileLines(at.Parent(), typed)) return Source;
  const Typed text{{Trim(typed), language}, at, nullptr, {}, typed, &state, takesRows};
  const TypedForm form = FirstThatFits(kNew, text, text.anywhere);
  return form == Name ? FirstThatFits(kNewNames, text, Title) : form;
}

TypedForm FormOfRetyped(std::string_view typed, Node* node, std::string_view shown) {
  const LinePlace at{Place::Before, node};
  const int language = LanguageOfLine(at);
  const bool isOfRow = !node->text.empty() && typed.starts_with(node->rec.name);  // "_text //  %% one ..."
  if (!isOfRow && IsFileLine(node)) return typed == shown ? Shown : Source;
  std::string line(typed);
  const bool isBelowRemark = !TakeRemarksAbove(line, language).empty();
  const Typed text{{Trim(line), language}, at, node, shown};
  const TypedForm form = FirstThatFits(kRetyped, text, text.anywhere);
  const bool isTitle = form == RowTitle && !IsMarkupLanguage(language);
  return isBelowRemark && (form == Shown || isTitle) ? Source : form;  // no title says the remark
}

bool SaysHeadAround(std::string_view line, const Node* part) {
  const Node* const around = part->Parent();
  const bool isTaken = IsArgumentNode(part) && DeclaresArguments(around);
  const bool saysName = !around->rec.name.empty() && Contains(line, around->rec.name + "(");
  return (isTaken || IsTemplateParamNode(part)) && (saysName || line.starts_with("template"));
}

bool HoldsSource(std::string_view lines, int language) {
  std::vector<std::string> all = Lines(Trim(lines));
  if (IsPythonLanguage(language)) {  // of whose statements a line may end as a title does: "(a if b else ()"
    all.clear();
    for (const SourceLine& line : SplitIntoLines(lines, language)) all.push_back(line.text);
  }
  const auto isTitleOfRow = [&](const std::string& line) { return TextWords{line, language}.HoldsWords(); };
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
