#include "srcgen/node_rules.h"

#include "outline/file_names.h"
#include "outline/markup_tests.h"
#include "outline/part_tests.h"
#include "outline/tree_tests.h"
#include "srcgen/node_comments.h"
#include "srcgen/text_generator.h"

namespace {

Statement WriteDocumentation(GenerationRun& run, Node* node) {
  WriteEmbeddedDoc(run, node);
  return {.skipsSubtree = true};
}

// A node that only holds others: they stand where it does.
Statement OpenGroup(GenerationRun&, Node*) { return {.block = BlockEnd{.text = "", .indents = false}}; }

constexpr NodeRule kRules[] = {
    {[](const GenerationRun& run, const Node* node) {
       return node->HasChildren() && run.KeywordOf(node) == kwContinued;
     },
     OpenGroup},
    {Is<IsDocNode>, WriteDocumentation},
    {Is<IsTestProgNode>, Skip},
    {[](const GenerationRun&, const Node* node) { return IsPartNode(node) && !HasPatOrNoExtHead(node); }, Skip},
    {Is<IsPatternNode>, WriteNothing},
    {Is<IsEmptyPlaceholderNode>, WriteNothing},
    {Is<IsFormulaTextNode>, WriteNothing},  // belongs to the declaration before it
    {[](const GenerationRun&, const Node* node) {
       return IsPatternCommentOrPartNode(node) || (IsTextBlockNode(node) && !IsTransNode(node));
     },
     WriteCommentNode},
};

}  // namespace

const std::span<const NodeRule> kSharedRules = kRules;

Statement ApplyRules(GenerationRun& run, Node* node, std::initializer_list<std::span<const NodeRule>> tables) {
  for (const std::span<const NodeRule> table : tables) {
    for (const NodeRule& rule : table) {
      if (rule.fits(run, node)) return rule.make(run, node);
    }
  }
  return {};
}

Statement WriteCommentNode(GenerationRun& run, Node* node) {
  // A part that stands in line has been written with its content.
  return {
      .text = WriteFileComment(run, node), .skipsSubtree = IsPartNode(node) && IsInlineNode(node), .hasComment = true};
}
