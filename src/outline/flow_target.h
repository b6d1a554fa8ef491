// Where the statement ends that a node begins: several siblings can be one ("int a" and its value, a call and its
// arguments).
#pragma once

#include <vector>

#include "outline/tree.h"

// The nodes at which groups of declarations end that begin with these siblings; null where none does. In the time of
// one walk even where they are all data.
std::vector<Node*> GetDeclFlowTargets(const std::vector<Node*>& siblings);

// In programs; elsewhere every node is a statement of its own.
Node* GetExpressionLastNode(Node* node);  // the one whose source line holds the node
Node* GetStatementLastNode(Node* node);   // branches that continue it ("else", "catch") belong to it
Node* GetStatementFirstNode(Node* node, const Node* last = nullptr);  // the last one, when it is known already
