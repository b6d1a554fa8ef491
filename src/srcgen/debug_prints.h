// Calls that print variables and function entries while a program is being watched, as nodes like any other.
#pragma once

#include <string_view>
#include <vector>

#include "outline/tree.h"

// A print for each variable of these siblings: before a node that uses it, behind one that sets it. What is no variable
// gets an empty print. The last new node; null when the language has no programs.
Node* InsertDebugPrints(const std::vector<Node*>& siblings);
bool SaysWhatToPrint(const Node* node);
// A print for what is selected in the title that is being edited.
Node* InsertDebugPrintFor(Node* node, std::string_view selectedText);
// At the start of the function around the node: its name and arguments.
Node* InsertEntryTrace(Node* node);

// An empty print behind the node, and where its displayed title is to be typed on.
struct EmptyPrint {
  Node* node = nullptr;
  size_t caret = 0;
};
EmptyPrint InsertDebugPrintNode(Node* node);
