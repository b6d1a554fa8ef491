// Steps over siblings and ancestors, and tests on a node's children. Comment-like nodes are those that
// IsPatternOrCommentNode names; a missing node has no neighbours. Nothing found is null.
#pragma once

#include "outline/node_kinds.h"
#include "outline/tree.h"

// The node itself counts: pass its neighbour to begin there.
template <class Test>
Node* NextSiblingWhere(Node* node, const Test& test) {
  while (node && !test(node)) node = node->NextSibling();
  return node;
}
template <class Test>
Node* PrevSiblingWhere(Node* node, const Test& test) {
  while (node && !test(node)) node = node->PrevSibling();
  return node;
}
template <class Test>
Node* AncestorWhere(Node* node, const Test& test) {
  while (node && !test(node)) node = node->Parent();
  return node;
}
template <class Test>
Node* FindChild(const Node* node, const Test& test) {
  return node ? NextSiblingWhere(node->FirstChild(), test) : nullptr;
}
template <class Test>
Node* FindBelow(Node* top, const Test& test) {  // the top itself counts
  for (Node* node = top; node != top->NextOutside(); node = node->Next()) {
    if (test(node)) return node;
  }
  return nullptr;
}
template <class Test>
bool AllChildren(const Node* node, const Test& test) {
  return !FindChild(node, [&](const Node* child) { return !test(child); });
}

Node* ChildAt(const Node* parent, size_t index);

Node* GetNextCodeSibling(const Node* node, int* skipped = nullptr);  // neither comment-like nor a note
Node* GetPrevCodeSibling(const Node* node);
Node* GetFirstCodeChild(const Node* node);
Node* SkipToStatementSibling(Node* node);  // the node or the first behind it that is no declaration, comment or note

Node* SkipUpBranchNodes(Node* node);  // out of "#if", "#ifdef", "#ifndef", "#elif"
bool IsHolderNode(const Node* node);  // "_continued", "_cppnote", a part in its place, a pattern
// Among the children, also those that a holder has.
template <class Test>
Node* FindMember(const Node* owner, const Test& test) {
  for (Node* child = owner->FirstChild(); child; child = child->NextSibling()) {
    Node* found = IsHolderNode(child) ? FindMember(child, test) : test(child) ? child : nullptr;
    if (found) return found;
  }
  return nullptr;
}
// What a member belongs to: its parent, or the class around "#ifdef", "public:", parts and what only holds others.
Node* MemberOwner(const Node* node);
// Functions are declared or defined right below the owner: elsewhere they are called.
bool HoldsDeclarations(const Node* owner);
Node* GetEnclosingClassNode(const Node* node);  // a real class, no record or enumeration
Node* GetEnclosingDeclNode(Node* node);         // the function that the node is or stands in; else the root
Node* GetParentDeclNode(const Node* node);      // the function around the node

Node* GetFirstSignificantChild(const Node* node);  // no note, not "?xml"

bool AllChildrenAreTemplateParams(const Node* node);
bool HasStarOrEmptyChild(const Node* node);
bool HasOnlyArgumentChildren(const Node* node);
// Whether the next siblings go on with the expression that the node begins.
bool NextSiblingsContinueExpr(const Node* node);

// Without telling anybody: for a tree that nobody shows yet, or inside a FoldChange.
void FoldSubtree(Node* top, bool expanded);

// Questions about a node whose answer depends on its neighbours, its text or the whole tree.

inline bool IsChildFuncNode(const Node* node) { return IsFuncOrVirtualNode(node) && node->Parent(); }
bool IsLabelNode(const Node* node);             // "again:", "@again"
bool IsEmptyPlaceholderNode(const Node* node);  // "_" alone
bool IsUnnamedRow(const Node* node);            // a new one, which says nothing yet

// Relations of classes.
bool HasInterfaceHead(const Node* node);
bool IsInterfaceNode(const Node* node);
struct RelationTest {
  uint32_t sign;
  bool operator()(const Node* node) const {
    return SignTest{sign}(node) && (IsClassNode(node) || IsInterfaceLeafNode(node));
  }
};
inline constexpr RelationTest IsAggregationNode{nsFinal}, IsCompositionNode{nsTemplate}, IsMapNode{nsNative};

// The place in the tree.
bool IsOutlineContentNode(const Node* node, int language);
bool IsSubtreeExpanded(Node* node);  // as far as it is content
bool IsNumberedOutlineNode(const Node* node);
bool IsNumberedOutlineTree(const Tree& tree);
