#include "srcgen/node_rules.h"

#include "outline/file_names.h"
#include "outline/function_values.h"
#include "outline/markup.h"
#include "outline/node_files.h"
#include "outline/node_text.h"
#include "outline/parts.h"
#include "outline/surroundings.h"
#include "srcgen/node_comments.h"
#include "srcgen/source_text.h"
#include "srcgen/text_generator.h"

namespace {

Statement WriteDocumentation(GenerationRun& run, Node* node) {
  WriteEmbeddedDoc(run, node->FirstChild(), node->LastDescendant());
  return {.skipsSubtree = true};
}

// A page can hold a part in another language: that is a range of its own.
bool IsRange(const GenerationRun& run, const Node* node) {
  return IsMarkupLanguage(run.language) && IsPartNode(node) && !HasPatOrNoExtHead(node);
}

// A node that only holds others: they stand where it does.
Statement OpenGroup(GenerationRun&, Node*) { return {.block = BlockEnd{.text = "", .indents = false}}; }

// "list.forEach(x => {"
Statement WriteCallWithFunction(GenerationRun&, Node* node) {
  const std::string head = SourceHead(node);
  if (head.empty()) return OpenFunctionValue(node, node->rec.name);
  if (node->rec.name == "return") return OpenFunctionValue(node, "return " + head);
  return OpenFunctionValue(node, node->rec.name + "(" + head + (head.ends_with('{') ? "" : ")"));
}

constexpr NodeRule kRules[] = {
    {[](const GenerationRun& run, const Node* node) {
       return node->HasChildren() && run.KeywordOf(node) == kwContinued && !IsRange(run, node);
     },
     OpenGroup},
    {[](const GenerationRun& run, const Node* node) {
       const bool returnsOne = node->rec.name == "return" && node->HasChildren() && HoldsFunctionValue(node);
       return returnsOne ||
              (PassesFunctionValue(node, run.language) && !FindBlockForm(run, node) && !FindLineForm(run, node));
     },
     WriteCallWithFunction},
    {Is<IsDocNode>, WriteDocumentation},
    {Is<IsTestProgNode>, Skip},
    {[](const GenerationRun&, const Node* node) { return IsForeignPartNode(node); }, Skip},
    {Is<IsPartOfOwnSource>, OpenGroup},
    {Is<IsPatternNode>, WriteNothing},
    {Is<IsEmptyPlaceholderNode>, WriteNothing},
    {Is<IsFormulaTextNode>, WriteNothing},  // belongs to the declaration before it
    {[](const GenerationRun&, const Node* node) {
       return IsPatternCommentOrPartNode(node) || (IsTextBlockNode(node) && !IsTransNode(node));
     },
     WriteCommentNode},
};

// What a part holds stands in its place; what stands below remarks and texts is no source.
void PlaceContent(const Node* node, Statement& statement) {
  if (!node->HasChildren() || statement.skipsSubtree) return;
  if (IsPartNode(node)) {
    if (SourceBody(node).empty()) statement.text.clear();  // a placeholder says nothing beside the content
    statement.block = BlockEnd{.text = "", .indents = false};
  } else if (IsCommentNode(node) || IsTextBlockNode(node)) {
    statement.skipsSubtree = true;
  }
}

}  // namespace

const std::span<const NodeRule> kSharedRules = kRules;

Statement ApplyRules(GenerationRun& run, Node* node, std::initializer_list<std::span<const NodeRule>> tables) {
  for (const std::span<const NodeRule> table : tables) {
    for (const NodeRule& rule : table) {
      if (!rule.fits(run, node)) continue;
      Statement statement = rule.make(run, node);
      PlaceContent(node, statement);
      return statement;
    }
  }
  return {};
}

Statement WriteCommentNode(GenerationRun& run, Node* node) {
  // A part that stands in line has been written with its content.
  const bool isRemark = IsCommentNode(node) && !IsUnderscoreNode(node);
  Statement statement = {.text = WriteFileComment(run, node),
                         .skipsSubtree = isRemark || (IsPartNode(node) && IsInlineNode(node)),
                         .hasComment = true};
  // A remark over several nodes: they stand where it does.
  if (IsUnderscoreNode(node) && node->HasChildren()) statement.block = BlockEnd{.text = "", .indents = false};
  return statement;
}

Statement WriteBlankLine(GenerationRun& run, Node*) {
  run.out.BlankLineOnce();
  return {};
}

Statement WriteCall(GenerationRun& run, Node* node) {
  return {.text = run.generator->MakeSimpleStatement(run, node, {}), .skipsSubtree = true};
}
Statement WriteValue(GenerationRun& run, Node* node) {
  return {.text = ExpandForm(run, node, "%n%C;"), .skipsSubtree = true};
}
Statement WriteLineForm(GenerationRun& run, Node* node) {
  return {ExpandForm(run, node, FindLineForm(run, node)->form)};
}
