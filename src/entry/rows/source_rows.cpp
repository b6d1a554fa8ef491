#include "entry/rows/source_rows.h"

#include <algorithm>

#include "base/language_facts.h"
#include "base/modifiers.h"
#include "base/source_scanner.h"
#include "base/statement_terms.h"
#include "base/text.h"
#include "editing/edit.h"
#include "editing/signs.h"
#include "entry/rows/element_rows.h"
#include "entry/rows/statement_rows.h"
#include "entry/rows/verbatim.h"
#include "entry/rows/why.h"
#include "entry/rows/written_rows.h"
#include "entry/words/entry_state.h"
#include "outline/declarations.h"
#include "outline/function_values.h"
#include "outline/node_kinds.h"
#include "outline/node_language.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/node_titles.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "outline/title.h"
#include "settings/option.h"

namespace {

// "public static class A", but not "module.exports = {".
bool BeginsDeclaration(const std::vector<std::string>& code, int language) {
  const auto isBefore = [&](const std::string& token) { return IsModifier(token, language) || token == "typedef"; };
  const auto word = std::ranges::find_if_not(code, isBefore);
  const bool isName = code.end() - word > 1 && HasWord(" . = ( ", word[1]);
  return word != code.end() && IsDeclaringWord(*word, language) && !isName;
}

// Routines, types and members have what they declare below them; a call has it in its text.
bool IsDeclared(const Node* owner, const SourceLine& line, const std::vector<std::string>& code, int language) {
  if (language == kSQL) return !code.empty() && code.back() == "(";  // "create table t ("
  if (line.isElement || line.text.starts_with('#') || IsStyleSheetLanguage(language)) return true;
  const bool isStatement = (IsPythonLanguage | IsRubyLanguage)(language) && !line.opensBlock;  // also in a class
  if (IsDeclaredBelow(owner) && !isStatement && !IsCalledAtTop(line.text, owner, language)) return true;
  if (line.lacksEndSign && IsDefinitionOfScript(line.text, language)) return true;
  return line.opensBlock && !OpensFunctionValue(line.text) && BeginsDeclaration(code, language);
}

// A line at its place, with what it says there.
struct TypedLine {
  LinePlace at;
  const SourceLine& line;

  int language = line.language == kNone ? LanguageOfLine(at) : line.language;
  SourceTokens tokens = TokensOf(line.text, language);
  const Node* owner = OwnerOfLines(at.Parent());
  RowPlace place{IsDeclared(owner, line, tokens.code, language), IsClassNode(owner), line.isElement};

  bool Is(LanguageSet languages) const { return languages(language); }
  bool HasBreaks() const { return Contains(line.text, "\n"); }  // each of which says something
};

// --- The forms that a line can have. Each makes its row, or nothing where the line says something else.

// "<p class="a">text</p>"
Node* AsElement(const TypedLine& typed) {
  return typed.Is(HasElements) ? CreateElementRow(typed.at, typed.line, typed.language) : nullptr;
}

// "// a remark" is the note of a row without a name.
Node* AsRemark(const TypedLine& typed) {
  // "#" alone parts two others.
  if (!typed.tokens.code.empty() || typed.tokens.comment.empty() || typed.HasBreaks()) return nullptr;
  const std::string_view text = typed.line.text;
  if (text.starts_with("#!") || text.starts_with("#VRML"))
    return CreateNode(typed.at.place, typed.at.anchor, "_note ()", std::string(text));
  std::string_view remark = TrimRight(TextOfComment(text, typed.language));
  remark.remove_prefix(remark.starts_with(' '));  // others lay it out
  return TryRow(typed.at, {"_ ()", JoinText({}, remark), {}, "AsRemark"},
                [&](Node* row) { return TokensOf(WrittenBy(row, row), typed.language) == typed.tokens; });
}

// "const list = load()" above ".filter(a => {": only a value can have calls below it.
Node* AsStartOfCalls(const TypedLine& typed) {
  if (!typed.line.isChained || typed.HasBreaks()) return nullptr;
  const std::string& text = typed.line.text;
  std::vector<StatementRow> rows = StatementRows(text, typed.language);
  std::erase_if(rows, [](const StatementRow& row) { return !row.title.ends_with(NodeKindSuffixes[nkOut]); });
  rows.push_back({text + std::string(NodeKindSuffixes[nkOut]), {}, {}, "AsStartOfCalls"});
  return CreateFirstRow(typed.at, std::move(rows), text, typed.language);
}

// "public int Size {" of C#, which "get" and "set" make a property, and "event Action Sold {" with "add" and "remove".
Node* AsProperty(const TypedLine& typed) {
  constexpr std::string_view kOthers = " ( = : => delegate } ";
  const std::vector<std::string>& code = typed.tokens.code;
  const auto isOther = [&](const std::string& token) {
    return HasWord(kOthers, token) || IsDeclaringWord(token, typed.language);
  };
  const bool isMember = typed.Is(IsCSharpLanguage) && typed.place.isDeclared && typed.line.opensBlock;
  if (!isMember || code.size() < 3 || code.back() != "{" || std::ranges::any_of(code, isOther)) return nullptr;
  std::string whole = typed.line.text;
  whole.insert(whole.rfind('{') + 1, std::ranges::count(code, "event") ? " add; }" : " get; }");
  std::vector<StatementRow> rows = StatementRows(whole, typed.language, typed.place);
  Node* const row = CreateFirstRow(typed.at, std::move(rows), whole, typed.language);
  while (row && row->HasChildren()) EraseNode(row->FirstChild());
  return row;
}

// Whether a line ends with parameters, "int area()", apart from words such as "const" behind them.
bool EndsWithParameters(const TypedLine& typed) {
  StatementTerms terms(typed.line.text, typed.language);
  const size_t thrown = terms.Find(" throws ");
  while (terms.Count() > thrown || terms.EndsWith(" ; const final noexcept override ")) terms.DropLast();
  return terms.Count() > 1 && IsGroup(terms[terms.Count() - 1]) && terms.Find(" = ") == npos;
}

bool AwaitsBody(const TypedLine& typed) {
  const std::string& text = typed.line.text;
  const std::vector<std::string>& code = typed.tokens.code;
  // A package goes on to the next one, and has no block.
  const auto isDeclaring = [&](const std::string& token) {
    return token != "package" && IsDeclaringWord(token, typed.language);
  };
  if (!typed.line.lacksEndSign || typed.line.isElement || typed.Is(IsStyleSheetLanguage)) return false;
  if (!typed.place.isDeclared) return NeedsBlock(text, typed.language);
  const bool isAbstract = std::ranges::count(code, "abstract") && std::ranges::count(code, "function");
  if (isAbstract) return false;
  const bool isWhole = code.size() > 2 && code.end()[-2] == "}";  // "enum { RED, GREEN }"
  return EndsWithParameters(typed) || (code.size() > 2 && !isWhole && std::ranges::any_of(code, isDeclaring));
}

// "class A" as the head of a block that nobody opened yet.
Node* AsHead(const TypedLine& typed) {
  const auto& [at, line, language, tokens, owner, place] = typed;
  if (!AwaitsBody(typed)) return nullptr;
  const std::string head = line.text.substr(0, line.text.rfind(';')) + " {";
  std::vector<StatementRow> rows = StatementRows(head, language, place);
  std::erase_if(rows, [](const StatementRow& row) { return Contains(row.title, "{ ("); });  // as a part of the name
  Node* const row = CreateFirstRow(at, std::move(rows), head, language);
  // Without a body "int Shape::area()" would be a call. In a script so would a routine, and a class a new object.
  const bool isOutside = row && IsCppLanguage(language) && IsFuncNode(row) && !row->rec.Unqualified();
  const bool isOfScript = !place.isInClass && IsDefinitionOfScript(line.text, language);
  if (row && (isOutside || isOfScript) && WritesNoBody(row, language)) CreateNode(Place::LastChild, row, "_ ()");
  return row;
}

// "id = next();", "if (a) {"
Node* AsStatement(const TypedLine& typed) {
  std::string text = WithoutListComma(typed.line, typed.language);
  std::vector<StatementRow> rows = StatementRows(text, typed.language, typed.place);
  // "if (a)" above its one statement writes a brace.
  const std::vector<std::string>& code = typed.tokens.code;
  const bool mayLackBrace = typed.line.opensBlock && typed.Is(AllowsSingleStatement) && !text.starts_with('#');
  if (mayLackBrace && !code.empty() && !Contains("{[(:", code.back())) text = WithEndSign(text, typed.language, " {");
  return CreateFirstRow(typed.at, std::move(rows), text, typed.language);
}

// --- Lines that stay as they were typed

// Whether the line holds a remark that would say something else as the note of a row.
bool IsOnlyText(const TypedLine& typed) {
  constexpr std::string_view kEnd = "CRLF\t*/";  // only there a block of remarks loses the word
  const std::string_view text = typed.line.text;
  if (typed.tokens.code.empty() && IsRemarkForTools(text)) return true;
  const size_t remark = text.starts_with("/*") ? text.size() - kEnd.size() : FindFirstComment(text, typed.language);
  return remark < text.size() && Contains(text.substr(remark), "CRLF\t");  // "// ends with CRLF"
}

// Why no row is tried for the line; empty: some are.
std::string_view ReasonToKeep(const TypedLine& typed) {
  const bool isMarkup = IsMarkupLanguage(typed.language);
  const bool isWhole = isMarkup || typed.line.opensBlock || typed.line.endsBlock;
  if (!isWhole && !OpenBrackets(typed.tokens.code).empty()) return "its bracket is open";  // "f(a,"
  if (typed.line.isKept || typed.line.text == "<?php") return "no row has a form for it";
  if (IsOnlyText(typed)) return "its remark would say something else as a note";
  // A table is easier to read as it stands, unlike a routine of SQL or the lines behind "<<END".
  constexpr size_t kLongest = 2000;
  const bool isTable = typed.line.text.size() > kLongest && !isMarkup && typed.language != kSQL &&
                       std::ranges::none_of(ScanSource(typed.line.text, typed.language), &SourceToken::isHereText);
  return isTable ? "it is a long table" : "";
}

Node* CreateRow(const TypedLine& typed) {
  // The first that fits.
  constexpr Node* (*kForms[])(const TypedLine&) = {
      AsElement, AsRemark, AsStartOfCalls, AsProperty, AsHead, AsStatement,
  };
  why::NoteLine(typed.line, typed.language);
  if (const std::string_view reason = ReasonToKeep(typed); !reason.empty()) {
    why::Note("stands as it was typed", "", reason);
    return nullptr;
  }
  for (const auto form : kForms) {
    if (Node* const row = form(typed)) return row;
  }
  return nullptr;
}

// Whether the user wants the line's condition, right side or calls in rows of their own.
bool WantsParts(const TypedLine& typed) {
  const std::vector<std::string>& code = typed.tokens.code;
  if (code.empty() || typed.place.isDeclared || IsMarkupLanguage(typed.language) || typed.HasBreaks()) return false;
  const bool isHead = !ControlHeadOf(typed.line.text, typed.language).word.empty();
  if (isHead) return option::DeconstructConditionExpOnEntering;
  if (option::DeconstructRValueOnEntering == option::DeconstructMethodInvocationOnEntering)
    return option::DeconstructRValueOnEntering;
  const std::vector<StatementRow> rows = StatementRows(typed.line.text, typed.language);
  const bool isCall =
      !rows.empty() && rows[0].title.ends_with(NodeKindSuffixes[nkFunc]) && !HasWord(" return throw raise ", code[0]);
  return isCall ? option::DeconstructMethodInvocationOnEntering : option::DeconstructRValueOnEntering;
}

}  // namespace

std::string WithoutListComma(const SourceLine& element, int language) {
  const std::string_view text = element.text;
  const size_t comment = std::min(FindFirstComment(text, language), text.size());
  const std::string_view code = TrimRight(text.substr(0, comment));
  // "BLUE;" above the members, ".map(f);" as the last of several calls
  const bool isLast = code.ends_with(';');
  const bool isShown = element.endsList && HasListRows(language);
  if (!element.isElement || isShown || !(code.ends_with(',') || isLast)) return element.text;
  return std::string(code.substr(0, code.size() - 1)).append(text.substr(code.size()));
}

bool MayOpenBlock(LinePlace at, const SourceLine& line) { return AwaitsBody({at, line}); }

// No line of C++ tells the access of a member. It has that of the one before it, as behind "public:".
static void TakeAccess(Node* row) {
  const Node* const before =
      PrevSiblingWhere(row->PrevSibling(), [](const Node* each) { return !IsCommentLikeNode(each); });
  const bool isOther = row->rec.name.ends_with(':') || IsCommentLikeNode(row);
  const bool isMember = IsClassNode(row->Parent()) && IsCppLanguage(GetNodeLanguage(row)) && !isOther && before &&
                        (before->HasChildren() || !IsClassNode(before));
  const uint32_t access = isMember && !HasArgumentOrTemplateSign(before) ? before->rec.signs & kAccess : 0;
  if (access) GiveSign(row, access);
}

Node* EnterRow(LinePlace at, const SourceLine& line) {
  const TypedLine typed{at, line};
  const bool hasParts = ReasonToKeep(typed).empty() && WantsParts(typed);
  if (Node* const last = hasParts ? EnterParts(at, line, typed.tokens) : nullptr) return last;
  Node* const row = CreateRow(typed);
  if (!row) return KeepVerbatim(at, line.lacksEndSign ? WithoutListComma(line, typed.language) : line.text);
  // The generators describe a constructor that has no remark. Whoever typed it without one wants none: a blank says so.
  const auto isDescribed = [&] {
    const ScopedReading asWritten(row->Owner(), typed.language);  // Python in a program in C
    return IsConstructorNode(row) || IsDestructorNode(row);
  };
  if (GetNodeBodyText(row).empty() && isDescribed()) SetNodeText(row, JoinText(row->text, " "));
  TakeAccess(row);
  return row;
}

// A row that shows its line as it was typed gets the words that the signs stand for, in front of the line.
static void GiveWords(Node* verbatim, uint32_t signs) {
  Node* const example = CreateNode(Place::After, verbatim, TitleOf("x", nkOut, signs), "int");
  const std::string written = WrittenBy(example, example);
  EraseNode(example);
  const std::string words(TrimLeft(std::string_view(written).substr(0, written.find("int"))));
  BecomeVerbatim(verbatim, words + DecodeLineBreaks(GetNodeBodyText(verbatim)), verbatim->FirstChild());
}

void GiveSigns(Node* row, uint32_t signs) {
  if (HoldsSourceLines(row)) return GiveWords(row, signs);
  const int language = GetNodeLanguage(row);
  const uint32_t chosen = IsCppLanguage(language) && (signs & kAccess) ? kAccess : 0;  // which no line says
  const uint32_t said = row->rec.signs & ~chosen;
  EntryState state = EntryState::Of(row->rec.kind, signs);  // some exclude each other, and the line knows better
  for (uint32_t sign = 1; sign <= nsPublic; sign <<= 1) {
    if (said & sign) state.SetSign(TNodeSigns(sign), true, language);
  }
  SetNodeSigns(row, GetItemDlgSignSuffix(state.signs | said));
}
