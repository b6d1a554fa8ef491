#include "outline/flow_target.h"

#include "base/text.h"
#include "outline/declarations.h"
#include "outline/document.h"
#include "outline/markup.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/parts.h"

namespace {

// Data that stands alone: an input, or an in/out node that is a statement.
bool IsPlainData(const Node* node) { return node && (IsPlainInNode(node) || (IsInOutNode(node) && IsTransNode(node))); }

bool BeginsValue(const Node* node, int language) {
  if (!IsInNode(node)) return false;
  const std::string head = GetNodeHeadText(node);
  return Contains(head, "[]") || head == "=" || (IsBasicLanguage(language) && Contains(head, "()")) ||
         (IsPerlLanguage(language) && Contains(head, "{}"));
}

// A class that only names a type, where a type can be a statement.
bool IsTypeStatement(const Node* node, int language) {
  if (!IsEmptyClassNode(node) || IsFinalNode(node)) return false;
  return !IsClassNode(node->Parent()) || (IsJavaLanguage(language) && !IsSuperClassChild(node));
}

}  // namespace

static Node* GetDeclFlowTarget(Node* node) {
  const int language = GetTreeLanguage(node);
  const bool isLispData = language == kLisp && node->rec.kind == nkInOut;
  if (IsTextLanguage(language) || !node->Parent() || isLispData || IsLinkCommentNode(node)) return nullptr;
  if (IsClassNode(node) && (IsThrowsNode(node) || IsSyncNode(node))) return nullptr;

  Node* target = nullptr;
  if (!node->HasChildren() && node->NextSibling() &&
      ((IsClassNode(node) && !IsSuperClassChild(node)) || IsTransCallNode(node))) {
    const DocumentRole& role = DocumentOf(node).role;
    if (((node->Level() == 1 && role.isFunction) || !role.isRoot) && !IsPascalLanguage(language)) {
      target = node = node->NextSibling();
    } else if (node->Level() == 1) {
      return nullptr;
    }
  }

  const Node* const start = node;
  const bool dataMode = IsInNode(start) || (IsInOutNode(start) && IsTransNode(start));
  const bool declMode = dataMode || IsClassNode(start);
  const bool dataBeside =
      dataMode && (IsPlainData(GetPrevCodeSibling(start)) || IsPlainData(GetNextCodeSibling(start)));
  const bool declares = declMode && !dataBeside;

  while (node) {
    const bool other = node != start;
    if (node->Level() == 1 && (IsEmptyPlaceholderNode(node) || IsPatternOrCommentNode(node))) {
      node = node->NextSibling();
      continue;
    }
    if (declares && IsFuncNode(node) && !IsStaticNode(node) && GetNodeHeadText(node) != "()") return node;
    if (other && BeginsValue(node, language)) return node;
    if (other && IsFuncNode(node) && IsThrowsNode(node) && IsThrowsNode(node->NextSibling())) return node;
    if (IsClassNode(node) && (IsSyncNode(node) || (other && declMode))) return node;
    if (IsPlainData(node)) {
      target = node = node->NextSibling();
      continue;
    }
    const bool isCall = IsTransCallNode(node);
    const bool endsDeclaration = declMode && IsFuncOrVirtualNode(node) && (IsThrowsNode(node) || IsTransNode(node));
    if ((isCall || IsTypeStatement(node, language)) && !endsDeclaration) {
      if (other && IsThrowsNode(node)) return node;
      target = node;
      node = node->NextSibling();
      continue;
    }
    if (declares && isCall && IsThrowsNode(node)) {
      target = node;
      node = node->NextSibling();
      continue;
    }
    const bool stops = IsInNode(node) || (dataMode && target && !node->rec.Unqualified() && !IsThrowsNode(target)) ||
                       (language == kLisp && node->rec.name == "switch") || (IsClassNode(node) && node->HasChildren());
    return stops ? target : node;
  }
  return target;
}

std::vector<Node*> GetDeclFlowTargets(const std::vector<Node*>& siblings) {
  std::vector<Node*> targets(siblings.size());
  if (siblings.empty()) return targets;
  const int language = GetTreeLanguage(siblings.front());
  for (size_t i = siblings.size(); i-- > 0;) {
    // Data that follows data passes it on.
    const bool passesOn = i + 1 < siblings.size() && language != kLisp && IsPlainData(siblings[i]) &&
                          IsPlainData(siblings[i + 1]) && !BeginsValue(siblings[i + 1], language);
    targets[i] = passesOn ? targets[i + 1] : GetDeclFlowTarget(siblings[i]);
  }
  return targets;
}

Node* GetExpressionLastNode(Node* node) {
  const int language = GetTreeLanguage(node);
  if (IsTextLanguage(language) || !IsScriptContextNode(node)) return node;
  if (IsPatternOrCommentNode(node) || IsInterfaceLeafNode(node)) return node;
  Node* last = node;
  for (Node* target = GetDeclFlowTarget(node); target && target->Parent() && target != last;) {
    const bool isKeyword = language == kLisp ? KeywordOf(target) == kwCase : IsKeyword(target->rec.name, language);
    if (target->HasChildren() && !isKeyword) break;
    last = target;
    target = GetDeclFlowTarget(last);
    if (IsPatternNode(target) && target->NextSibling()) target = target->NextSibling();
  }
  return last;
}

Node* GetStatementLastNode(Node* node) {
  Node* last = GetExpressionLastNode(node);
  if (!IsScriptContextNode(node)) return last;
  while (HasContinuationSibling(last)) {
    Node* next = SkipToStatementSibling(last->NextSibling());
    if (!next) break;
    last = next;
  }
  return last;
}

Node* GetStatementFirstNode(Node* node, const Node* last) {
  if (IsTextLanguage(GetTreeLanguage(node)) || !IsScriptContextNode(node)) return node;
  if (!last) last = GetStatementLastNode(node);
  Node* first = node;
  while (first->PrevSibling() && GetStatementLastNode(first->PrevSibling()) == last) first = first->PrevSibling();
  while (first != node && IsPatternOrCommentNode(first)) first = first->Next();
  return first;
}
