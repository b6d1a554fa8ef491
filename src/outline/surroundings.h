// Questions about a node whose answer depends on its neighbours, its text or the whole tree.
#pragma once

#include "outline/node_kinds.h"
#include "outline/node_walk.h"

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
