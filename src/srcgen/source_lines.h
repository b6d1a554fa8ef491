// Where a node stands in the generated source.
#pragma once

#include "outline/tree.h"

// The node whose line holds this one: a statement can consist of several nodes, and parameters stand in the head of
// their function.
Node* ResolveStatementNode(Node* node);

// From what a statement works on, or the "if" before an "else", to the last of its branches.
Node* FirstOfStatement(Node* node);
Node* LastOfStatement(Node* node);
// Up to where siblings have to go along when these are taken out: an "if" leaves no "else" behind.
Node* LastDependent(const Node* first, Node* last);
