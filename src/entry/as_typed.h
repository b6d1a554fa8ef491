// A typed statement has to come back as it was typed. What the conversion made of it is written as source and compared;
// where that says something else, one node takes its place that holds the statement word by word.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "outline/tree.h"

// One node that could hold the statement or the head of a block: those to try, the plainest first.
struct PlainNode {
  std::string name, text;
  TNodeKind kind;
};
std::vector<PlainNode> PlainNodes(std::string_view statement, int language);

// The nodes from first to last were made of the statement. The node that stands for it from now on, or null: they are
// right as they are.
Node* ReplaceUnlessAsTyped(Node* first, Node* last, std::string_view statement, bool opensBlock);
