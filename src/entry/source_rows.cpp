#include "entry/source_rows.h"

#include <algorithm>
#include <string>
#include <vector>

#include "base/languages.h"
#include "base/line_marks.h"
#include "base/modifiers.h"
#include "base/source_scanner.h"
#include "base/source_tokens.h"
#include "base/text.h"
#include "editing/edit.h"
#include "entry/converted_parts.h"
#include "entry/element_rows.h"
#include "entry/entry_state.h"
#include "entry/list_rows.h"
#include "entry/node_titles.h"
#include "entry/statement_rows.h"
#include "entry/statement_terms.h"
#include "entry/verbatim.h"
#include "entry/written_rows.h"
#include "outline/create_node.h"
#include "outline/declarations.h"
#include "outline/function_values.h"
#include "outline/node_kinds.h"
#include "outline/node_language.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/parts.h"
#include "outline/title.h"
#include "settings/option.h"

namespace {

constexpr size_t npos = std::string_view::npos;

class RowEntry {
 public:
  RowEntry(LinePlace at, const SourceLine& line)
      : at_(at),
        line_(line),
        language_(line.language == kNone ? LanguageOfLine(at) : line.language),
        typed_(TokensOf(IsHeadWithoutBrace() ? WithEndSign(line.text, language_, " {") : line.text, language_)),
        place_{Declares(), IsClassNode(OwnerOfLines(at.Parent())), line.isElement} {}

  EnteredLine Run() {
    constexpr size_t kLongest = 2000;
    const bool isTable = line_.text.size() > kLongest && MayBeTable();
    if (line_.isKept || line_.text == "<?php" || IsOnlyText() || IsUnfinished() || isTable) return KeepRow(at_, line_);
    if (WantsParts()) {
      const ConvertedLine parts = ConvertAt(at_, line_.text, {.isCall = true});
      if (const EnteredLine entered = EnterParts(at_, parts, typed_); entered.node) return entered;
    }
    if (typed_.code.empty() && !IsMarkupLanguage(language_) && !Contains(line_.text, "\n")) return EnterRemark();
    Node* const row = CreateRow();
    return row ? EnteredLine{row, row} : KeepRow(at_, line_);
  }

 private:
  Node* CreateRow() {
    const bool isElement = IsMarkupLanguage(language_) || language_ == kDTD;
    if (Node* const row = isElement ? CreateElementRow(at_, line_, language_) : nullptr) return row;
    if (Node* const row = CreateDefinition()) return row;
    const bool isLong = Contains(line_.text, "\n");  // each of its line breaks says something
    if (Node* const row = line_.isChained && !isLong ? CreateChainRow() : nullptr) return row;
    const bool isItem = line_.isElement && kHasListRows(language_) && !isLong;
    if (Node* const row = isItem ? CreateListRow(at_, line_, language_) : nullptr) return row;
    if (Node* const row = CreateProperty()) return row;
    if (Node* const row = AwaitsBody() ? CreateHead() : nullptr) return row;
    return CreateStatementRow(at_, WithoutListComma(line_, language_), WithoutComma(), language_, place_);
  }

  bool IsHeadWithoutBrace() const {
    if (!line_.opensBlock || !AllowsSingleStatement(language_) || line_.text.starts_with('#')) return false;
    const std::vector<std::string> code = TokensOf(line_.text, language_).code;
    return !code.empty() && !Contains("{[(:", code.back());
  }
  SourceTokens WithoutComma() const {  // that of a list
    SourceTokens typed = typed_;
    if (line_.isElement && typed.code.size() > 1 && typed.code.back() == ",") typed.code.pop_back();
    return typed;
  }

  // Which is easier to read as it stands, unlike a routine of SQL or the lines behind "<<END".
  bool MayBeTable() const {
    return !IsMarkupLanguage(language_) && language_ != kSQL &&
           std::ranges::none_of(ScanSource(line_.text, language_), &SourceToken::isHereText);
  }

  // "f(a," is being typed.
  bool IsUnfinished() const {
    return !line_.opensBlock && !line_.endsBlock && !IsMarkupLanguage(language_) && !OpenBrackets(typed_.code).empty();
  }

  // "// a remark" is the note of a row without a name. One that this row would write in other words stays as it is.
  EnteredLine EnterRemark() const {
    std::string_view text = line_.text;
    const bool isBlock = text.starts_with("/* ") && text.ends_with("*/");  // whose lines are its own
    if (isBlock) text = Trim(text.substr(2, text.size() - 4));
    const KeptElsewhere kept;  // nothing is lost that was there before
    if (text.starts_with("#!") || text.starts_with("#VRML")) {
      Node* const row = CreateNode(at_.place, at_.anchor, "_note ()", std::string(text));
      return {row, row};
    }
    const std::string remark(isBlock ? text : std::string_view(typed_.comment));
    Node* const row = CreateNode(at_.place, at_.anchor, "_ ()", std::string(kHeadBodySeparator) + remark);
    if (TokensOf(WrittenBy(row, row), language_) == typed_) return {row, row};
    EraseNode(row);
    return KeepRow(at_, line_);
  }

  // A remark that would say something else as the note of a row.
  bool IsOnlyText() const {
    std::string_view text = line_.text;
    if (typed_.code.empty() && IsRemarkForTools(text)) return true;
    if (text.ends_with("*/")) text.remove_suffix(2);
    return TrimRight(text) != text && KeepLineMarkWords(TrimRight(text)) == text;  // "// ends with CRLF"
  }

  // Routines, types and members have what they declare below them.
  bool Declares() const {
    if (language_ == kSQL) return !typed_.code.empty() && typed_.code.back() == "(";  // "create table t ("
    if (line_.isElement || line_.text.starts_with('#') || IsStyleSheetLanguage(language_)) return true;
    const Node* const owner = OwnerOfLines(at_.Parent());
    const bool isStatement = (IsPythonLanguage | IsRubyLanguage)(language_) && !line_.opensBlock;  // also in a class
    if (HoldsDeclarations(owner) && !isStatement && !IsCalledAtTop(line_.text, owner, language_)) return true;
    if (line_.lacksEndSign && IsDefinitionOfScript(line_.text, language_)) return true;
    if (!line_.opensBlock || OpensFunctionValue(line_.text)) return false;
    const auto word = std::ranges::find_if(
        typed_.code, [&](const auto& each) { return !IsModifier(each, language_) && each != "typedef"; });
    const bool isName = typed_.code.end() - word > 1 && HasWord(" . = ( ", word[1]);  // "module.exports = {"
    return word != typed_.code.end() && IsDeclaringWord(*word, language_) && !isName;
  }

  // "const list = load()" above ".filter(a => {": only a value can have calls below it.
  Node* CreateChainRow() {
    std::vector<StatementRow> rows = StatementRows(line_.text, language_);
    std::erase_if(rows, [](const StatementRow& row) { return !row.title.ends_with(NodeKindSuffixes[nkOut]); });
    rows.push_back({line_.text + std::string(NodeKindSuffixes[nkOut]), {}});
    return CreateFirstRow(at_, rows, line_.text, TokensOf(line_.text, language_), language_);
  }

  // "@property", "async" and the like before "def" and "class" of Python stand behind the name.
  Node* CreateDefinition() const {
    if (!IsPythonLanguage(language_) || !line_.opensBlock) return nullptr;
    const std::vector<SourceToken> tokens = ScanSource(line_.text, language_);
    const auto word = std::ranges::find_if(tokens, [&](const SourceToken& token) {
      return HasWord(" class def ", std::string_view(line_.text).substr(token.begin, token.end - token.begin));
    });
    if (word == tokens.begin() || word == tokens.end()) return nullptr;
    std::string words;
    for (const std::string& line : Lines(line_.text.substr(0, word->begin)))
      words.append(words.empty() || Trim(line).empty() ? "" : " ").append(Trim(line));
    SourceLine definition = line_;
    definition.text.erase(0, word->begin);
    Node* const row = RowEntry(at_, definition).Run().node;
    if (!HoldsSourceLines(row)) {
      const std::string head = GetNodeHeadText(row);
      SetNodeHead(row, words + (head.empty() || head.starts_with("  ") ? "" : " ") + head);
      if (Writes(row, row, row, typed_, language_)) return row;
    }
    EraseNode(row);
    return nullptr;
  }

  // "public int Size {" of C#, which "get" and "set" make a property.
  Node* CreateProperty() const {
    constexpr std::string_view kOthers = " ( = : => class enum event interface namespace record struct ";
    const auto isOther = [&](const std::string& token) { return HasWord(kOthers, token); };
    if (!IsCSharpLanguage(language_) || !place_.isDeclared || !line_.opensBlock || typed_.code.size() < 3 ||
        typed_.code.back() != "{" || std::ranges::any_of(typed_.code, isOther))
      return nullptr;
    const size_t brace = line_.text.rfind('{');
    SourceLine whole = line_;
    whole.text = line_.text.substr(0, brace) + "{ get; }" + line_.text.substr(brace + 1);
    whole.opensBlock = false;
    Node* const row = RowEntry(at_, whole).Run().node;
    while (row->HasChildren()) EraseNode(row->FirstChild());
    return row;
  }

  // The user wants conditions, right sides or calls in rows of their own.
  bool WantsParts() const {
    if (typed_.code.empty() || place_.isDeclared || IsMarkupLanguage(language_) || Contains(line_.text, "\n"))
      return false;
    const bool isHead = !ControlHeadOf(line_.text, language_).word.empty();
    if (isHead) return option::DeconstructConditionExpOnEntering;
    if (option::DeconstructRValueOnEntering == option::DeconstructMethodInvocationOnEntering)
      return option::DeconstructRValueOnEntering;
    const std::vector<StatementRow> rows = StatementRows(line_.text, language_);
    const bool isCall = !rows.empty() && rows[0].title.ends_with(NodeKindSuffixes[nkFunc]) &&
                        !HasWord(" return throw raise ", typed_.code[0]);
    return isCall ? option::DeconstructMethodInvocationOnEntering : option::DeconstructRValueOnEntering;
  }
  // "class A", "A(int x)" and "try" without a sign: their lines can follow.
  bool AwaitsBody() const {
    const std::vector<std::string>& code = typed_.code;
    // A package goes on to the next one, and has no block.
    const auto isType = [&](const std::string& token) {
      return token != "package" && IsDeclaringWord(token, language_);
    };
    if (IsStyleSheetLanguage(language_)) return false;
    if (!line_.lacksEndSign || !place_.isDeclared) return line_.lacksEndSign && NeedsBlock(line_.text, language_);
    const bool takesValues = line_.text.ends_with(");") && StatementTerms(line_.text, language_).Find(" = ") == npos;
    const bool isWhole = code.size() > 2 && code.end()[-2] == "}";  // "enum { RED, GREEN }"
    return takesValues || (code.size() > 2 && !isWhole && std::ranges::any_of(code, isType));
  }
  Node* CreateHead() const {
    const std::string head = HeadOfBody();
    Node* row = CreateStatementRow(at_, head, TokensOf(head, language_), language_, place_);
    if (!row) row = CreateStatementRow(at_, head, typed_, language_, place_);
    if (row && row->rec.name.ends_with('{')) {  // a name that holds the whole head would keep its brace
      EraseNode(row);
      return nullptr;
    }
    // In a script an empty class would be a new object, and a routine without parameters a call.
    if (row && IsDefinitionOfScript(line_.text, language_) && WritesNoBody(row, language_))
      CreateNode(Place::LastChild, row, "_ ()");
    return row;
  }
  std::string HeadOfBody() const { return line_.text.substr(0, line_.text.rfind(';')) + " {"; }

  const LinePlace at_;
  const SourceLine& line_;
  const int language_;
  const SourceTokens typed_;
  const RowPlace place_;
};

}  // namespace

EnteredLine KeepRow(LinePlace at, const SourceLine& line) {
  Node* const node = KeepVerbatim(at, line.text);
  return {node, node};
}

void EraseRows(Node* first, Node* last) {
  std::vector<Node*> nodes;
  for (Node* node = first; node; node = node == last ? nullptr : node->NextSibling()) nodes.push_back(node);
  EraseNodes(nodes);
}

EnteredLine EnterRow(LinePlace at, const SourceLine& line) {
  const EnteredLine entered = RowEntry(at, line).Run();
  Node* const node = entered.node;
  // Who wrote no remark on it wants none.
  const bool isDescribed = IsConstructorNode(node) || IsDestructorNode(node);
  if (isDescribed && GetNodeBodyText(node).empty())
    SetNodeText(node, node->text + std::string(kHeadBodySeparator) + " ");
  return entered;
}

void GiveSigns(Node* first, Node* last, uint32_t signs) {
  for (Node* node = first; node; node = node == last ? nullptr : node->NextSibling()) {
    const int language = GetNodeLanguage(node);
    if (HoldsSourceLines(node)) {  // their words stand before it
      Node* const example = CreateNode(Place::After, node, "x (out)" + GetItemDlgSignSuffix(signs), "int");
      const std::string written = WrittenBy(example, example);
      EraseNode(example);
      const std::string words(TrimLeft(std::string_view(written).substr(0, written.find("int"))));
      BecomeVerbatim(node, words + DecodeLineBreaks(GetNodeBodyText(node)));
      continue;
    }
    EntryState state;  // some exclude each other, and the line knows better
    state.SetKind(node->rec.kind);
    state.signs = signs;
    for (uint32_t sign = 1; sign <= nsPublic; sign <<= 1) {
      if (node->rec.signs & sign) state.SetSign(TNodeSigns(sign), true, language);
    }
    SetNodeSigns(node, GetItemDlgSignSuffix(state.signs));
  }
}
