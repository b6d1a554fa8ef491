#include "srcgen/compiled/lsl_generator.h"

#include "base/text.h"
#include "outline/text_parts.h"
#include "outline/tree_tests.h"
#include "srcgen/compiled/c_heads.h"

Statement LslGenerator::MakeStatement(GenerationRun& run, Node* node) const {
  const TKeywordCode code = KeywordOf(node);
  if (IsFuncNode(node) && code == kwDefault) return {.text = "default {", .opensBlock = true};
  if (IsFuncNode(node) && !node->HasChildren() && (code == kwJump || code == kwState)) {
    return {node->rec.name + GetSpacedNodeHead(node) + ";"};
  }
  Statement statement = CGenerator::MakeStatement(run, node);
  if (IsFuncNode(node) && TypeHeadOf(node).keyword == "state") statement.text = ReplaceAll(statement.text, "()", "");
  if (IsLabelNode(node) && !node->HasChildren()) statement.text += ';';
  return statement;
}
