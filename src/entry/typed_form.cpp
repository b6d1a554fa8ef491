#include "entry/typed_form.h"

#include <algorithm>
#include <string>
#include <vector>

#include "base/languages.h"
#include "base/source_tokens.h"
#include "base/text.h"
#include "base/words.h"
#include "entry/block_ends.h"
#include "entry/conversion/scan.h"
#include "entry/conversion/source_line.h"
#include "entry/node_titles.h"
#include "entry/source_line_entry.h"
#include "entry/written_rows.h"
#include "outline/markup.h"
#include "outline/node_kinds.h"
#include "outline/title.h"

constexpr LanguageSet kTyped = IsCOrCppLanguage | IsJavaLanguage;

// A name is one, and may only begin a statement where the language calls without brackets: "puts" above "'a'".
static bool BeginsSource(std::string_view names, LinePlace at, const Node* owner, int language) {
  constexpr LanguageSet kCallsWithBlanks = IsBasicLanguage | IsPerlLanguage | IsRubyLanguage;
  if (ParseTitle(names).hadKind) {  // "main ()" is whole, and may only get its type from "int" above it
    const Node* const before = IsCOrCppLanguage(language) ? at.Before() : nullptr;
    return before && before->text.empty() && IsBuiltinTypeName(before->rec.name, language);
  }
  if (kTyped(language) && (Contains(names, " ") || IsBuiltinTypeName(names, language))) return true;  // "int x", "int"
  const bool isGiven = at.Before() && IsInNode(at.Before());  // "size (in)" above "show"
  const bool isPlain = scan::IsIdentifier(names) && names.find_first_of(".$") == names.npos;
  const bool isCalled = !HoldsDeclarations(owner) || IsCalledAtTop(names, owner, language);
  const bool isRoutine = !owner->Parent() && !IsPerlBuiltinName(names) && !HasWord(" p puts ", names);  // "setup"
  return HoldsNames(owner) || (isCalled && !(isPlain && (isGiven || isRoutine || !kCallsWithBlanks(language))));
}

// Outside the rules of a style sheet all that is no rule itself names one: "#top", "h1, .menu > li". The next line goes
// on with "h1,".
static bool IsSelector(std::string_view typed, const Node* owner, int language) {
  const bool isRule = typed.find_first_of("{};") != typed.npos || typed.starts_with("/*") || typed.ends_with(',');
  return IsStyleSheetLanguage(language) && !IsRuleNode(owner) && !isRule;
}

EntryForm FormOfNew(std::string_view typed, LinePlace at, const EntryState& state, bool takesRows) {
  const Node* const owner = OwnerOfLines(at.Parent());
  const int language = LanguageOfLine(at);
  if (EndsBlock(typed, language)) return EntryForm::EndOfBlock;
  if (!takesRows && GoesOnWithTyped(at, typed)) return EntryForm::Source;
  const TypedForm form = FormOf(typed, language);
  bool isSource = form == TypedForm::Source;
  if (IsSelector(typed, owner, language)) {
    isSource = false;
  } else if (state.leaf && IsMarkupLanguage(language)) {  // its leaves are attributes
    isSource = typed.starts_with('<') || (form != TypedForm::Title && IsInAttListNode(owner));
  } else if (form == TypedForm::Name) {
    const bool isChosen = state.Kind() != nkFunc || state.signs;  // the user told what it names
    isSource = !takesRows && !isChosen && BeginsSource(typed, at, owner, language);
  }
  return isSource ? EntryForm::Source : EntryForm::Title;
}

namespace {

// "} else {" ends the block before it, too, and not every language wants the last sign.
std::vector<std::string> CodeOfRow(std::string_view line, int language) {
  std::vector<std::string> code = TokensOf(line, language).code;
  if (code.size() > 1 && code[0] == "}") code.erase(code.begin());
  return code;
}

// What the user sees of the row in its source: the line itself, or the first one of what the row holds.
bool IsOwnLine(Node* node, std::string_view typed, int language) {
  const std::string written(Trim(WrittenBy(node, node)));
  if (IsMarkupLanguage(language)) return typed.starts_with('<') && typed.ends_with('>') && written.starts_with(typed);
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

// "a2.b(1)" for "a.b(1)": the same signs stand between other words.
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

// The words behind a name become the text of its node, as they do in a title. A remark that isn't typed stays, and so
// does a blank line at the end of a text, in which Python closes it.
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
  // One of the two stays as it was, and the other can hold anything.
  if (!name.empty() && typed.starts_with(name) && IsBehindName(typed.substr(name.size())))
    return {.shown = NodeLine{name, TextBehindName(typed.substr(name.size()), node)}};
  if (!text.empty() && typed.size() > text.size() && typed.ends_with(text))
    return {.shown = NodeLine{std::string(TrimRight(typed.substr(0, typed.size() - text.size()))), node->text}};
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
  const bool hasType = form == TypedForm::Name && Contains(typed, " ") && kTyped(language) && !IsArgumentNode(node);
  const bool isTitle =
      IsSelector(typed, OwnerOfLines(node->Parent()), language) || (form != TypedForm::Source && !hasType);
  return {.form = isTitle ? EntryForm::Title : EntryForm::Source};
}
