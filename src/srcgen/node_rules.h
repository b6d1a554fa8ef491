// What a node becomes, decided by rules: the first one that fits makes its statement.
#pragma once

#include <initializer_list>
#include <span>

#include "srcgen/generator.h"

struct NodeRule {
  bool (*fits)(const GenerationRun&, const Node*);
  Statement (*make)(GenerationRun&, Node*);
};

// Turns a question about a node into one for a rule: Is<IsDocNode>.
template <const auto& Test>
bool Is(const GenerationRun&, const Node* node) {
  return Test(node);
}

// What all programs share: documentation, notes, patterns, comments, parts in other languages. A language puts its own
// rules before and behind them.
extern const std::span<const NodeRule> kSharedRules;
Statement ApplyRules(GenerationRun& run, Node* node, std::initializer_list<std::span<const NodeRule>> tables);

// For rules of nodes that write nothing, alone or with all below them.
inline Statement WriteNothing(GenerationRun&, Node*) { return {}; }
inline Statement Skip(GenerationRun&, Node*) { return {.skipsSubtree = true}; }
Statement WriteBlankLine(GenerationRun& run, Node* node);
Statement WriteCommentNode(GenerationRun& run, Node* node);
// A call or a value with all that it takes from below it, and a line that its keyword has a form for.
Statement WriteCall(GenerationRun& run, Node* node);
bool HoldsOnlyRemarks(const Node* node);
bool IsRemarkedCall(const Node* node);  // nothing else below it, but an argument, or a function of its name before it
Statement WriteRemarkedCall(GenerationRun& run, Node* node);
Statement WriteValue(GenerationRun& run, Node* node);
Statement WriteLineForm(GenerationRun& run, Node* node);
// What stands below a statement without a block is a value of it, or follows it: "n++" with "show()" below it.
void PassRowsBelow(const GenerationRun& run, const Node* node, Statement& statement);
// "items.each { |i| puts i }" with more rows below it: what it held in its line comes first.
Statement OpenBlockInLine(const std::string& call, std::string_view block, std::string_view end, int language);
// A call that says what it is given holds no lines either: "show () // 5".
Statement WriteCallBefore(GenerationRun& run, Node* node);
