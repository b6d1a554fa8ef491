#include "srcgen/source_lines.h"

#include "outline/declarations.h"
#include "outline/document.h"
#include "outline/flow_target.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "outline/surroundings.h"

namespace {

// The base class of a class, or the initializer of a member.
bool StandsInHead(const Node* node, int language) {
  const bool isInitializer = IsConstructorNode(node->Parent()) && IsSyncNode(node) && !IsLeafNode(node->Parent());
  return IsCppOrCSharpLanguage(language) && isInitializer && (IsClassNode(node) || IsOutNode(node));
}

Node* StatementOf(Node* node) {
  Node* before = node->PrevSibling();
  if (IsOutNode(node) && before && HasTypeDeclHead(before)) return before;
  if (IsClassNode(node) && before && IsTypedefStructNode(before)) return before;
  if (IsFormulaTextNode(node)) {
    Node* formula = GetPrevCodeSibling(node);
    Node* type = IsOutNode(formula) ? formula->PrevSibling() : formula;
    return type && HasTypeDeclHead(type) ? type : formula ? formula : node;
  }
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

static bool IsBranch(const Node* node) { return IsFuncNode(node) && kContinuations(KeywordOf(node)); }

Node* FirstOfStatement(Node* node) {
  while (Node* before = GetPrevCodeSibling(node)) {
    const Node* statement = GetExpressionLastNode(before);
    const bool isOperand = statement && statement != before && statement == GetExpressionLastNode(node);
    if (!isOperand && !IsBranch(node)) break;
    node = before;
  }
  return node;
}

Node* LastOfStatement(Node* node) {
  Node* last = GetExpressionLastNode(node);
  if (!last) last = node;
  for (Node* next = GetNextCodeSibling(last); IsBranch(next); next = GetNextCodeSibling(next)) last = next;
  return last;
}
