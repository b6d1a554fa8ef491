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
#include "outline/markup.h"
#include "outline/node_kinds.h"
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

// A name with a "w" in place of each word: "a2.b(1)" and "a.b(1)" have the same signs between other words.
std::string SignsOf(std::string_view name) {
  std::string signs;
  for (const char c : name) {
    const bool isLetter = c == '_' || std::isalnum(static_cast<unsigned char>(c)) || static_cast<signed char>(c) < 0;
    if (!isLetter) {
      signs += c;
    } else if (!signs.ends_with('w')) {
      signs += 'w';
    }
  }
  return signs;
}

bool IsBehindName(std::string_view rest) {
  return Trim(rest).empty() || rest.starts_with(" //") || rest.starts_with(kHeadBodySeparator);
}

// Behind the last word of a text: its line breaks and the blanks of its last line.
size_t EndOfWords(std::string_view text) {
  text = TrimRight(text);
  while (text.ends_with(" CRLF")) text = TrimRight(text.substr(0, text.size() - 5));
  return text.size();
}

// The node's text, made of the words behind its name as it is in a title. A note that isn't typed stays, and so does
// the blank line at the end of a text, in which Python closes it.
std::string TextBehindName(std::string_view rest, const Node* node) {
  const std::string remark = GetNodeBodyText(node);
  const size_t mark = PosOfBodyMark(rest);
  if (mark != rest.npos && Trim(rest.substr(mark + 2)) == Trim(remark)) rest = TrimRight(rest.substr(0, mark));
  const std::string text = SplitNodeLine("x" + std::string(rest), remark).text;
  return rest.ends_with(" CRLF") ? text + node->text.substr(EndOfWords(node->text)) : text;
}

}  // namespace

RetypedRow ReadRetyped(Node* node, std::string_view typed) {
  typed = TrimRight(typed);
  const int language = LanguageOfLine({Place::Before, node});
  const std::string name = WholeName(node), text(TrimRight(GetNodeTextAsComment(node)));
  const NodeLine same{name, node->text};
  if (typed == TrimRight(name + text)) return {.shown = same};
  // Where the name or the text stays as it was, the other one can hold anything.
  if (!name.empty() && typed.starts_with(name) && IsBehindName(typed.substr(name.size())))
    return {.shown = NodeLine{name, TextBehindName(typed.substr(name.size()), node)}};
  if (!text.empty() && typed.size() > text.size() && typed.ends_with(text)) {
    const std::string_view before = TrimRight(typed.substr(0, typed.size() - text.size()));
    if (!Contains(before, kHeadBodySeparator)) return {.shown = NodeLine{std::string(before), node->text}};
  }
  if (name.empty() && typed.starts_with("//"))
    return {.shown = NodeLine{"", TextBehindName(" " + std::string(typed), node)}};
  if (EndsBlock(typed, language)) return {.form = EntryForm::EndOfBlock};
  if (HasSource(language) && IsOwnLine(node, typed, language)) return {.shown = same};
  const size_t mark =
      std::min(FindTitleMark(" // ", typed, language), FindTitleMark(kHeadBodySeparator, typed, language));
  const std::string_view newName = TrimRight(typed.substr(0, mark));
  if (SignsOf(newName) == SignsOf(name))
    return {.shown = NodeLine{std::string(newName), TextBehindName(typed.substr(newName.size()), node)}};
  const TypedForm form = FormOf(typed, language);
  // "int x", "puts x" and, over a variable of Basic, which needs no "Dim" then, "box.Show"
  const bool hasBlank = Contains(typed, " ") && (kTypesFirst | kCallsWithBlanks)(language);
  const bool isCall = IsBasicLanguage(language) && IsLeafNode(node) && Contains(typed, ".");
  const bool saysMore = form == TypedForm::Name && (hasBlank || isCall) && !IsArgumentNode(node);
  const bool isTitle =
      NamesRule(typed, OwnerOfLines(node->Parent()), language) || (form != TypedForm::Source && !saysMore);
  return {.form = isTitle ? EntryForm::Title : EntryForm::Source};
}
