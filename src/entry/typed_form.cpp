#include "entry/typed_form.h"

#include <algorithm>
#include <string>
#include <vector>

#include "base/languages.h"
#include "base/modifiers.h"
#include "base/source_tokens.h"
#include "base/text.h"
#include "base/words.h"
#include "entry/block_ends.h"
#include "entry/node_titles.h"
#include "entry/rows/written_rows.h"
#include "entry/scan.h"
#include "entry/source_line_entry.h"
#include "entry/text_form.h"
#include "outline/label.h"
#include "outline/markup.h"
#include "outline/node_kinds.h"
#include "outline/node_text.h"
#include "outline/parts.h"
#include "outline/title.h"

// --- A new text

namespace {

struct TypedText {
  std::string_view text;
  LinePlace at;
  const Node* owner;
  int language;
  TypedForm form;          // as it reads anywhere
  const EntryState& user;  // what the user told about it
  bool takesRows;

  bool IsName() const { return form == TypedForm::Name; }
  // What stands there runs.
  bool IsCalled() const { return !HoldsDeclarations(owner) || IsCalledAtTop(text, owner, language); }
};

// Whether the text names a new rule of a style sheet, as all does outside of rules but "h1,", with which the next line
// goes on, and rules with their braces.
bool NamesRule(std::string_view text, const Node* owner, int language) {
  const bool isRule = text.find_first_of("{};") != text.npos || text.ends_with(',');
  return IsStyleSheetLanguage(language) && MayNameRule(text, owner) && !isRule;
}

bool EndsItsBlock(const TypedText& typed) { return EndsBlock(typed.text, typed.language); }
bool GoesOn(const TypedText& typed) { return !typed.takesRows && GoesOnWithTyped(typed.at, typed.text); }
bool IsSelector(const TypedText& typed) { return NamesRule(typed.text, typed.owner, typed.language); }
bool DeclaresAttribute(const TypedText& typed) {
  return typed.user.leaf && IsInAttListNode(typed.owner) && typed.form != TypedForm::Title;
}
bool IsAttribute(const TypedText& typed) {
  return typed.user.leaf && IsMarkupLanguage(typed.language) && !typed.text.starts_with('<');
}
bool IsStatement(const TypedText& typed) { return typed.form == TypedForm::Source; }
bool IsChosenName(const TypedText& typed) {
  return typed.IsName() && (typed.takesRows || typed.user.Kind() != nkFunc || typed.user.signs);
}
bool HasTypeAbove(const TypedText& typed) {
  const Node* const before = IsCOrCppLanguage(typed.language) && typed.IsName() ? typed.at.Before() : nullptr;
  return before && before->text.empty() && IsBuiltinTypeName(before->rec.name, typed.language) &&
         ParseTitle(typed.text).hadKind;
}
bool NamesType(const TypedText& typed) {
  const bool isTypeOfC = typed.text.ends_with('*') || typed.text.ends_with("_t");  // "Point*", "int32_t"
  return typed.IsName() && kTypesFirst(typed.language) &&
         (Contains(typed.text, " ") || (isTypeOfC && IsCOrCppLanguage(typed.language)) ||
          IsBuiltinTypeName(typed.text, typed.language) || IsModifier(typed.text, typed.language));
}
bool IsVariable(const TypedText& typed) {
  return IsPhpLanguage(typed.language) && typed.text.starts_with('$') && !Contains(typed.text, "->");
}
bool IsAccessor(const TypedText& typed) {
  return IsCSharpLanguage(typed.language) && HasWord(" get init set ", typed.text) && HoldsSourceLines(typed.owner);
}
bool CallsMember(const TypedText& typed) {
  const bool isPlain = scan::IsIdentifier(typed.text) && typed.text.find_first_of(".$") == typed.text.npos;
  return typed.IsName() && !isPlain && typed.IsCalled();
}
// "puts", in a language whose calls have no brackets: what it is given can stand above it or come with the next line.
// Where the row above is such a value, a name is whole.
bool MayTakeValues(const TypedText& typed) {
  if (!typed.IsName() || !kCallsWithBlanks(typed.language) || IsInNode(typed.at.Before()) || typed.text == "new")
    return false;
  const bool isBuiltin = IsPerlBuiltinName(typed.text) || HasWord(" p puts ", typed.text);
  return typed.IsCalled() && (typed.owner->Parent() || isBuiltin);  // at the top "setup" is a routine
}

bool IsWholeTitle(const TypedText& typed) { return ParseTitle(typed.text).hadKind; }
bool IsElement(const TypedText& typed) { return typed.IsName() && HoldsNames(typed.owner); }

struct FormRule {
  bool (*fits)(const TypedText&);
  EntryForm form;
};
// The first rule that fits says what the text is. Without one it is a title.
constexpr FormRule kForms[] = {
    {EndsItsBlock, EntryForm::EndOfBlock},   // "}", "end"
    {GoesOn, EntryForm::Source},             // "2);" behind "draw(1,"
    {IsSelector, EntryForm::Title},          // "#top", "h1, .menu > li"
    {DeclaresAttribute, EntryForm::Source},  // "id ID #REQUIRED"
    {IsAttribute, EntryForm::Title},         // "width", "5%"
    {IsStatement, EntryForm::Source},        // "x = 5;"
    {IsChosenName, EntryForm::Title},        // "x", for a variable
    {HasTypeAbove, EntryForm::Source},       // "main ()" behind "int"
    {IsWholeTitle, EntryForm::Title},        // "main ()"
    {NamesType, EntryForm::Source},          // "int x", "int", "static"
    {IsElement, EntryForm::Source},          // "RED" in an enumeration
    {IsVariable, EntryForm::Title},          // "$total"
    {IsAccessor, EntryForm::Source},         // "get" below "public int Size {"
    {CallsMember, EntryForm::Source},        // "a.b"
    {MayTakeValues, EntryForm::Source},      // "puts" above "'a'"
};

}  // namespace

EntryForm FormOfNew(std::string_view typed, LinePlace at, const EntryState& state, bool takesRows) {
  const int language = LanguageOfLine(at);
  const TypedText text{typed, at, OwnerOfLines(at.Parent()), language, FormOf(typed, language), state, takesRows};
  const auto* const rule = std::ranges::find_if(kForms, [&](const FormRule& each) { return each.fits(text); });
  return rule == std::end(kForms) ? EntryForm::Title : rule->form;
}

// --- A text typed over a row

namespace {

// "return(a);" says "return a;".
void DropBracketsOfValue(std::vector<std::string>& code) {
  if (code.size() < 4 || !HasWord(" return throw ", code[0]) || code[1] != "(") return;
  size_t end = 2;
  for (int depth = 1; end < code.size(); ++end) {
    depth += Contains("([{", code[end]) - Contains(")]}", code[end]);
    if (depth == 0) break;
  }
  if (end + 1 < code.size() - (code.back() == ";") || end == code.size()) return;
  code.erase(code.begin() + ptrdiff_t(end));
  code.erase(code.begin() + 1);
}

// The code that a row says of a line: the "}" of "} else {" belongs to the block before it.
std::vector<std::string> CodeOfRow(std::string_view line, int language) {
  std::vector<std::string> code = TokensOf(line, language).code;
  if (code.size() > 1 && code[0] == "}") code.erase(code.begin());
  DropBracketsOfValue(code);
  return code;
}

// Whether the text is what the row's source shows to the user: its line, or the first one where it writes several.
bool IsOwnLine(Node* node, std::string_view typed, int language) {
  const std::string written(Trim(WrittenBy(node, node)));
  if (typed == TrimRight(written.substr(0, written.find('\n')))) return true;  // also of a text over several lines
  if (IsMarkupLanguage(language))
    return typed.starts_with('<') && (typed.ends_with('>') || typed == "<?php") && written.starts_with(typed);
  const std::vector<std::string> code = CodeOfRow(typed, language);
  if (code.empty()) {
    const SourceTokens own = TokensOf(written.substr(0, written.find('\n')), language);
    return own.code.empty() && own.comment == TokensOf(typed, language).comment;
  }
  std::string head;
  for (const std::string& line : Lines(written)) {
    head += line + "\n";
    std::vector<std::string> own = CodeOfRow(head, language);
    if (own == code) return true;
    if (own.size() > code.size() + 1) return false;
    if (!own.empty() && Contains(";{:", own.back())) own.pop_back();
    if (own == code) return true;
  }
  return false;
}

struct RetypedText {
  std::string_view text;
  Node* node;
  std::string_view shown;
  int language;
  std::string name = WholeName(node);
  std::string_view behindName = shown.substr(name.size());
  // " // int %% why", without the kind that the tree shows before it
  std::string_view behindSigns =
      behindName.substr(std::min({behindName.find(" // "), behindName.find(kHeadBodySeparator), behindName.size()}));

  bool KeepsName() const { return !name.empty() && text.starts_with(name) && LengthOfTypedName(text, node) > 0; }
  bool EndsWith(std::string_view part) const {
    return !part.empty() && text.size() > part.size() && text.ends_with(part);
  }
};

bool IsShown(const RetypedText& typed) { return typed.text == TrimRight(typed.shown); }
bool IsInWords(const RetypedText& typed) { return !HasSource(typed.language); }
// In "show () {" a block follows, and in "x = f () + 1" no row has the name before the brackets.
bool SaysKind(const RetypedText& typed) {
  const TitleParts parts = SplitTypedTitle(GetTitleHead(typed.text));
  if (!parts.hasKind || parts.words.starts_with('{')) return false;
  const bool isElement = IsMarkupLanguage(typed.language) && !typed.text.starts_with('<');
  const bool isTitle = parts.words.empty() && (isElement || FormOf(typed.text, typed.language) != TypedForm::Source);
  const std::string name = ParseTitle(parts.title).rec.name;
  return isTitle || name == typed.name || IsNameOfRow(name, typed.language);
}
bool Divides(const RetypedText& typed) {
  const std::string behindName(typed.KeepsName() ? typed.text.substr(typed.name.size()) : "");
  return HoldsDivision(behindName.empty() ? typed.text : "x" + behindName, typed.language);
}
bool HasTextOfTitle(const RetypedText& typed) {
  const size_t mark = FindTitleMark(" // ", typed.text, typed.language);
  return mark != typed.text.npos && mark > 0 && IsNameOfRow(typed.text.substr(0, mark), typed.language);
}
bool KeepsHalf(const RetypedText& typed) {
  return typed.KeepsName() || typed.EndsWith(typed.behindName) || typed.EndsWith(typed.behindSigns);
}
bool EndsItsBlock(const RetypedText& typed) { return EndsBlock(typed.text, typed.language); }
bool IsOwnSource(const RetypedText& typed) { return IsOwnLine(typed.node, typed.text, typed.language); }
bool IsSelector(const RetypedText& typed) {
  return NamesRule(typed.text, OwnerOfLines(typed.node->Parent()), typed.language);
}
bool IsOnlySource(const RetypedText& typed) {
  const int language = typed.language;
  const TypedForm form = FormOf(typed.text, language);
  // "int x", "puts x" and, over a variable of Basic, which needs no "Dim" then, "box.Show"
  const bool hasBlank = Contains(typed.text, " ");
  const bool isCall = IsBasicLanguage(language) && IsLeafNode(typed.node) && Contains(typed.text, ".");
  const bool saysMore = (hasBlank && (kTypesFirst | kCallsWithBlanks)(language)) || isCall;
  if (IsMarkupLanguage(language) && !hasBlank && !typed.text.starts_with('<')) return false;
  return form == TypedForm::Source || (form == TypedForm::Name && saysMore && !IsArgumentNode(typed.node));
}

struct RetypedRule {
  bool (*fits)(const RetypedText&);
  RetypedForm form;
};
// The first rule that fits says what the text is. Without one it holds names.
constexpr RetypedRule kRetypedForms[] = {
    {IsShown, RetypedForm::Shown},            // "x // int" over "x (out) // int"
    {IsInWords, RetypedForm::Title},          // "for Anna" in a note, or where no source is written
    {SaysKind, RetypedForm::Title},           // "k (out) // int", "area () do this"
    {Divides, RetypedForm::Source},           // "half = size // 2" in Python
    {HasTextOfTitle, RetypedForm::Title},     // "return // x", "size // 4"
    {KeepsHalf, RetypedForm::Title},          // "a > b // int" over "a > c (out) // int"
    {EndsItsBlock, RetypedForm::EndOfBlock},  // "}"
    {IsOwnSource, RetypedForm::Shown},        // "int x;" over "x (out) // int"
    {IsSelector, RetypedForm::Names},         // "h1, .menu > li"
    {IsOnlySource, RetypedForm::Source},      // "x = 5;"
};

}  // namespace

RetypedForm FormOfRetyped(std::string_view typed, Node* node, std::string_view shown) {
  const RetypedText text{TrimRight(typed), node, shown, LanguageOfLine({Place::Before, node})};
  const auto* const rule =
      std::ranges::find_if(kRetypedForms, [&](const RetypedRule& each) { return each.fits(text); });
  return rule == std::end(kRetypedForms) ? RetypedForm::Names : rule->form;
}
