#include "srcgen/whole_statement.h"

#include <algorithm>

#include "base/block_words.h"
#include "base/language_facts.h"
#include "base/query_words.h"
#include "base/text.h"
#include "outline/declarations.h"
#include "outline/document.h"
#include "outline/flow_target.h"
#include "outline/node_language.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "srcgen/compiled/c_statements.h"
#include "srcgen/statements.h"

namespace {

// The base class of a class, or the initializer of a member.
bool StandsInHead(const Node* node, int language) {
  const bool isInitializer = IsConstructorNode(node->Parent()) && IsSyncNode(node) && !IsLeafNode(node->Parent());
  return IsCppOrCSharpLanguage(language) && isInitializer && (IsClassNode(node) || IsOutNode(node));
}

Node* StatementOf(Node* node) {
  if (IsFormulaTextNode(node) && GetPrevCodeSibling(node)) node = GetPrevCodeSibling(node);
  if (NamesTypeBefore(node)) return node->PrevSibling();  // "} Point;"
  if (IsPatternOrCommentNode(node)) return node;
  Node* last = GetExpressionLastNode(node);
  return last && IsSuperClassChild(last) && !last->HasChildren() ? last->Parent() : last ? last : node;
}

}  // namespace

Node* ResolveStatementNode(Node* node) {
  if (!node || !node->Parent()) return node;
  const int language = GetTreeLanguage(node);
  if (IsTextLanguage(language)) {
    const bool isPartOfText = node->Level() > 1 && node->rec.srcFirstLine < 0 && IsPartOrTextNode(node);
    return isPartOfText ? node->Parent() : node;
  }
  if (IsPlainArgumentNode(node) && IsLeafNode(node)) return node->Parent();
  if (IsJavaLanguage(language) && IsClassNode(node) && !IsSuperClassChild(node) && !node->HasChildren() &&
      node->NextSibling() && IsClassNode(node->Parent())) {
    return node->NextSibling();
  }
  Node* statement = StatementOf(node);
  return StandsInHead(statement, language) ? statement->Parent() : statement;
}

std::string FirstWordOf(std::string_view line) {
  const std::string_view code = line.substr(std::min(line.find_first_not_of("} "), line.size()));
  return code.starts_with("else if") ? "elseif" : LowerCase(code.substr(0, code.find_first_of(" \n(:;{")));
}

std::string FirstWordOf(const Node* node) {
  return FirstWordOf(HoldsSourceLines(node) ? SourceBody(node) : node->rec.name);
}

namespace {
// "} while (x);" and "end" where the source stands as it was typed.
bool EndsTypedBlock(const Node* node, const Node* before, int language) {
  if (!before->HasChildren()) return false;
  const std::string text = HoldsSourceLines(node) ? SourceBody(node) : node->rec.name;
  const std::string word = text.substr(0, text.find_first_of(" .,;"));
  if (!text.empty() && Contains(")]}", text.substr(0, 1))) return true;
  // "else" behind "x = if a"; what goes on with "if" itself, its word tells.
  const bool isBranch =
      IsBranchWord(word, language) && !IsBlockWord(FirstWordOf(before), language) && !HoldsItsClauses(before);
  return IsRubyLanguage(language) && (word == "end" || isBranch);
}

// One of the branches up to this one can go on with it. Behind an "if" and its "else", "ensure" is that of the method.
bool TakesBranch(const Node* block, std::string_view branch, int language) {
  for (; block; block = GetPrevCodeSibling(block)) {
    const std::string word = FirstWordOf(block);
    if (word != "else" && GoesOnWith(branch, word, language)) return true;
    if (!IsBranchWord(word, language)) return false;
  }
  return false;
}

// "else", "#else", the test behind "do" and a call on what stands before it: alone they mean nothing.
bool GoesOn(const Node* node) {
  const Node* before = GetPrevCodeSibling(node);
  const int language = node ? GetNodeLanguage(node) : int{kNone};
  if (!before) return false;
  if (IsBranchOf(node, before)) return true;
  if (!IsFuncOrVirtualNode(node) || !IsProgrammingLanguage(language)) return false;
  const TKeywordCode code = KeywordOf(node);
  if (IsPerlLanguage(language) && (code == kwOr || (code == kwContinue && node->HasChildren()))) return true;
  return IsCalledOnOperand(node) && !(HasBraces(language) && IsLoopNode(before));  // which has no value
}

Node* LastBranchBehind(Node* last) {
  for (Node* next = GetNextCodeSibling(last); GoesOn(next); next = GetNextCodeSibling(next)) last = next;
  return last;
}
}  // namespace

Node* FirstOfStatement(Node* node) {
  while (Node* before = GetPrevCodeSibling(node)) {
    const Node* statement = GetExpressionLastNode(before);
    const bool isOperand = statement && statement != before && statement == GetExpressionLastNode(node);
    if (!isOperand && !GoesOn(node)) break;
    node = before;
  }
  return node;
}

Node* LastOfStatement(Node* node) {
  Node* last = GetExpressionLastNode(node);
  return LastBranchBehind(last ? last : node);
}

static std::string LineOf(const Node* node) {
  return DecodeLineBreaks(HoldsSourceLines(node) ? SourceBody(node) : node->rec.name + SpacedSourceHead(node));
}

bool GoesOnWithQuery(const Node* row, std::string_view line) {
  return GoesOnWithQuery(row->HasChildren() ? "_" : LineOf(row), line);  // whose clauses stand below it
}

bool IsBranchOf(const Node* node, const Node* block) {
  const int language = GetNodeLanguage(block);
  if (language == kSQL) return !IsCommentLikeNode(block) && GoesOnWithQuery(block, LineOf(node));
  // What follows "when" is a branch of the "case" around them.
  const bool isLabel = IsRubyLanguage(language) && HasWord(" when in ", FirstWordOf(block));
  if (!IsProgrammingLanguage(language) || isLabel) return false;
  if (EndsTypedBlock(node, block, language) || IsPostTestOf(node, block)) return true;
  const std::string word = FirstWordOf(node);
  const TKeywordCode code = ClassifyKeyword(word, language);
  if (KeywordSet{kwHashElse, kwHashElif, kwHashEndif}(code)) {  // its lines may also stand beside "#if"
    constexpr KeywordSet kBefore{kwHashIf, kwHashIfDef, kwHashIfNDef, kwHashElif, kwHashElse};
    return block->HasChildren() && kBefore(KeywordOf(block));
  }
  const bool isBranch = kContinuations(code) || (IsPerlLanguage(language) && HasWord(" catch finally ", word));
  return isBranch && (IsBlockWord(word, language) ? TakesBranch(block, word, language)
                                                  : MayHaveBranches(FirstWordOf(block), language));
}

Node* FirstBranchOf(Node* branch) {
  for (Node* before = nullptr; (before = GetPrevCodeSibling(branch)) && IsBranchOf(branch, before);) branch = before;
  return branch;
}

Node* LastBranchOf(Node* block) {
  for (Node* next = nullptr; (next = GetNextCodeSibling(block)) && IsBranchOf(next, block);) block = next;
  return block;
}

Node* LastDependent(const Node* first, Node* last) {
  const Node* const next = GetNextCodeSibling(last);
  if (next && GetPrevCodeSibling(next) == GetPrevCodeSibling(first)) return last;  // nothing goes on with remarks
  const Node* head = last;
  while (head != first && GoesOn(head)) head = GetPrevCodeSibling(head);
  if (GoesOn(head)) return last;  // those behind it go on with what stands before
  return LastBranchBehind(last);
}
