// A statement word by word as one node, for what the conversion has no better nodes for.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/source_tokens.h"
#include "entry/line_place.h"
#include "outline/tree.h"

struct PlainNode {
  std::string name, text;
  TNodeKind kind;
};
// Those that could hold the statement or the head of a block: to be tried, the plainest first.
std::vector<PlainNode> PlainNodes(std::string_view typed, int language);
std::vector<PlainNode> PlainStatements(const std::string& statement, int language);  // that is no head of a block

// The first of them that writes what was typed; null where none does.
Node* CreatePlainNode(LinePlace at, const std::vector<PlainNode>& forms, const SourceTokens& typed, int language);

// "if (x == 1)" and the like, whose condition a node can also have whole in its text.
struct ControlHead {
  std::string word, condition, typed;
};
ControlHead ControlHeadOf(std::string_view statement, int language);  // without a word for others
