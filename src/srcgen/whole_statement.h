// Which nodes are one statement in the source: what it works on, its branches, what follows from it.
#pragma once

#include <string>
#include <string_view>

#include "outline/tree.h"

// The node whose line holds this one: a statement can consist of several nodes, and parameters stand in the head of
// their function.
Node* ResolveStatementNode(Node* node);

// "else" of "} else {", also where the row stands as it was typed, and "elseif" of "else if (a)".
std::string FirstWordOf(std::string_view line);
std::string FirstWordOf(const Node* node);

// From what a statement works on, or the "if" before an "else", to the last of its branches.
Node* FirstOfStatement(Node* node);
Node* LastOfStatement(Node* node);
// Up to where siblings have to go along when these are taken out: an "if" leaves no "else" behind.
Node* LastDependent(const Node* first, Node* last);
bool GoesOnWithQuery(const Node* row, std::string_view line);  // "where id = 3" with a row of SQL
// "else" of this "if", "while" of this "do", "where" of this "delete", and the end of a block that stands as it was
// typed.
bool IsBranchOf(const Node* node, const Node* block);
// The "if" before its branches, and the last of them. The row itself where it has none.
Node* FirstBranchOf(Node* branch);
Node* LastBranchOf(Node* block);
