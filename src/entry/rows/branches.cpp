#include "entry/rows/branches.h"

#include "base/block_words.h"
#include "base/keywords.h"
#include "base/modifiers.h"
#include "base/query_words.h"
#include "base/source_tokens.h"
#include "base/tag_scan.h"
#include "base/text.h"
#include "entry/lines/source_lines.h"
#include "entry/rows/statement_rows.h"
#include "entry/rows/verbatim.h"
#include "outline/function_values.h"
#include "outline/node_kinds.h"
#include "outline/node_language.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "srcgen/script/script_generator.h"
#include "srcgen/whole_statement.h"
#include "srcgen/written_source.h"

static bool IsLabelWord(std::string_view word, int language) {
  constexpr KeywordSet kLabels{kwCase, kwDefault, kwWhen};
  return IsRubyLanguage(language) ? HasWord(" in when ", word) : kLabels(ClassifyKeyword(word, language));
}
static bool IsLabel(const Node* node) {
  constexpr KeywordSet kSwitches{kwCase, kwSwitch};
  if (!node || !node->Parent()) return false;
  const int language = GetNodeLanguage(node);
  return IsLabelWord(FirstWordOf(node), language) &&
         (IsRubyLanguage(language) || kSwitches(ClassifyKeyword(FirstWordOf(node->Parent()), language)));
}

// "else" and the like can follow the node as a branch of it.
static bool TakesBranch(const Node* node, std::string_view branch, int language) {
  const bool isValue = IsRubyLanguage(language) && IsLeafNode(node);  // "size = if a > 3"
  const std::string word = isValue ? FirstWordOf(TrimLeft(node->text)) : node ? FirstWordOf(node) : "";
  return node && node->Parent() && GoesOnWith(branch, word, language) && (IsLabel(node) || !IsWholeInLine(node));
}

// A statement without a block for the line that is typed below its row: "puts("a");", but not "show ()", which may be a
// part that still gets its lines.
static bool IsPlainStatement(Node* node) {
  const int language = LanguageBelow(node);
  if (!node->Parent() || node->HasChildren() || AwaitsLines(node)) return false;
  if (IsMarkupLanguage(language))  // an attribute, a text
    return IsLeafNode(node) || (HoldsSourceLines(node) && !BeginsElement(GetNodeBodyText(node)));
  if (HoldsSourceLines(node)) return !OpensVerbatim(node, language);
  const std::string head = DecodeLineBreaks(GetNodeHeadText(node));
  if (!OpenBrackets(TokensOf(head, language).code).empty()) return false;  // "app.use () // function (a) {"
  if (IsArgumentNode(node) && IsFuncOrVirtualNode(node->Parent())) return !OpensFunctionValue(node->text);
  const bool isHead = !ControlHeadOf(node->rec.name + " (a)", language).word.empty();  // "using", "foreach"
  // "print () // 1" runs at the top of a script, where "f () // -> int" is declared.
  const bool isCalled =
      !head.empty() && !IsClassNode(node) && IsCalledAtTop(node->rec.name, OwnerOfLines(node->Parent()), language);
  const bool isDeclared = isCalled ? SaysHowDefined(node) : IsDeclaredBelow(node->Parent());
  if (isHead && !isDeclared) return false;
  if (!IsLeafNode(node) && (node->text.empty() || isDeclared)) return false;
  const std::string written(Trim(WrittenBy(node, node)));
  const size_t end = IsLeafNode(node) ? written.npos : written.find('\n');  // a value can have several lines
  std::vector<std::string> code = TokensOf(written.substr(0, end), language).code;
  if (!code.empty() && code.back() == ";") code.pop_back();
  if (code.empty() || code.back() == ":" || OpensBlock(code, language)) return false;
  return IsLeafNode(node) || code.back() != "}";  // "f() {}"
}

bool IsOpenLabel(const Node* node) {
  return IsLabel(node) || (node && node->Parent() && IsLabelNode(node) && IsClassNode(node->Parent()));
}

Node* BlockOfBranch(Node* row, Node* outer, std::string_view line) {
  const int language = GetNodeLanguage(outer);
  const std::string word = FirstWordOf(line);
  while (row && row != outer && !TakesBranch(row, word, language)) row = row->Parent();
  return row ? row : outer;
}

// The node behind which the line stands: "else", typed behind the last statement of an "if", ends that block.
static Node* BlockBefore(Node* selected, std::string_view line) {
  const int language = GetNodeLanguage(selected);
  const std::string word = FirstWordOf(line);
  Node* const parent = selected->Parent();
  if (IsLabelWord(word, language)) return IsLabel(parent) ? parent : selected;
  if (!IsBranchWord(word, language)) return selected;
  // Between a block and its branch there may be a remark, and the end of a block that stands as it was typed.
  Node* before = selected;
  const auto isBetween = [&](const Node* node) {
    return IsCommentLikeNode(node) || (HoldsSourceLines(node) && FirstWordOf(node).empty());
  };
  while (isBetween(before) && before->PrevSibling()) before = before->PrevSibling();
  Node* inner = nullptr;  // "if (a) b();" within a "for" or an "if" without braces
  for (Node* each = before; each->awaits == Awaits::Statement && each->HasChildren();) {
    each = each->LastChild();
    if (TakesBranch(each, word, language)) inner = each;
  }
  if (inner) return inner;
  if (TakesBranch(before, word, language)) return selected;
  const bool endsLabel = EqualsNoCase(word, "else") && IsLabel(parent);  // "case" with "when" and "else"
  return endsLabel || TakesBranch(parent, word, language) ? parent : selected;
}

// The row behind which the line stands that was typed at a block: that of its branches behind which nothing else can
// follow. "elsif" stands before "else", "else" behind "elsif", any other statement behind all of them.
static Node* RowBeforeNext(Node* block, std::string_view line) {
  const int language = GetNodeLanguage(block);
  if (line.starts_with('}') || (language == kSQL && GoesOnWithQuery(block, line))) return block;
  const std::string word = FirstWordOf(line);
  if (!IsBranchWord(word, language)) return LastBranchOf(block);
  for (Node* next = nullptr; (next = GetNextCodeSibling(block)) && IsBranchOf(next, block); block = next)
    if (GoesOnWith(FirstWordOf(next), word, language)) break;
  return block;
}

bool HasBranches(const Node* block) {
  return block && block->Parent() && MayHaveBranches(FirstWordOf(block), GetNodeLanguage(block));
}

// "case 2:" at a place within "case 1:".
static bool EndsLabelAround(LinePlace at, std::string_view line) {
  if (!IsOpenLabel(at.Parent())) return false;
  const int language = LanguageOfLine(at);
  const std::vector<std::string> code = TokensOf(line, language).code;
  if (code.size() < 2 || IsPythonLanguage(language)) return false;
  const bool isSection = IsSectionWord(code[0]) && (code[1] == ":" || code.back() == ":");
  return isSection || (HasWord(" case default ", code[0]) && !IsRubyLanguage(language));
}

// "<li>" and "<pre>" end the "<li>" and "<p>" around them, whose ends nobody has to type.
static bool EndsElement(const Node* element, std::string_view line) {
  const int language = GetNodeLanguage(element);
  if (!IsMarkupLanguage(language) || !line.starts_with('<') || element->awaits != Awaits::Lines) return false;
  const std::string head = "<" + element->rec.name + ">\n";
  const std::vector<SourceLine> lines = SplitIntoLines(head + std::string(line), language, true);
  return lines.size() > 1 && lines[1].level == 0 && !lines[1].endsBlock;
}

// Whether the line ends the block around the place, which has no sign for that.
static bool EndsAround(LinePlace at, std::string_view line) {
  Node* const block = at.Parent();
  const int language = LanguageOfLine(at);
  // "const x = 1;" behind ".then(a => {", the last call of a chain: only calls stand in that, and remarks on them.
  const bool isLink = line.starts_with('.') || line.starts_with("->") || line.starts_with("?.");
  if (GoesOnWithCall(at.Before()) && !isLink && !TokensOf(line, language).code.empty()) return true;
  // "insert into people" among the columns of a table, "Sub Show()" in another one
  if (language == kSQL && BeginsQuery(line) && CreatesTable(WrittenBy(block, block))) return true;
  if (DeclaresApart(line, language) && GetEnclosingDeclNode(block)->Parent()) return true;
  return EndsLabelAround(at, line) || EndsElement(block, line);
}

Node* RowBefore(Node* selected, std::string_view line) { return RowBeforeNext(BlockBefore(selected, line), line); }

LinePlace PlaceOfStatement(LinePlace at, std::string_view line) {
  if (!at.Parent()) return {Place::LastChild, at.anchor};  // nothing stands beside the root
  const bool isBehind = at.place == Place::LastChild && at.anchor->Parent() &&
                        (TakesBranch(at.anchor, FirstWordOf(line), LanguageOfLine(at)) || IsPlainStatement(at.anchor) ||
                         EndsLabelAround(at, line) || EndsElement(at.anchor, line));
  if (isBehind) at.place = Place::After;
  if (at.place != Place::After || line.starts_with('}')) return at;
  at.anchor = BlockBefore(at.anchor, line);
  while (at.Parent()->Parent() && EndsAround(at, line)) at.anchor = at.Parent();
  return {at.place, RowBeforeNext(at.anchor, line)};
}
