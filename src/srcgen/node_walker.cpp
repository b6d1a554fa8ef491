// The walk that turns a range of nodes into lines, whatever the language.
#include <algorithm>

#include "base/text.h"
#include "outline/node_language.h"
#include "outline/node_tests.h"
#include "outline/node_walk.h"
#include "outline/text_scan.h"
#include "outline/tree_tests.h"
#include "settings/caption.h"
#include "srcgen/class_relations.h"
#include "srcgen/generator.h"
#include "srcgen/indentation.h"
#include "srcgen/node_comments.h"
#include "srcgen/statements.h"

namespace {

// "else" goes on with the block before it, also when comments and declarations stand between them.
class Continuation {
 public:
  bool Continues(const GenerationRun& run, Node* node) {
    if (run.blocks.empty() || run.blocks.back().node->Level() != node->Level()) return false;
    if (!statement_ || statement_->Parent() != node->Parent() || node->Owner().IsBefore(statement_, node)) {
      statement_ = SkipToStatementSibling(node);
    }
    return statement_ && TableOf(run.language).continuations(KeywordOf(statement_));
  }

 private:
  Node* statement_ = nullptr;
};

void CloseBlocks(GenerationRun& run, int level) {
  while (!run.blocks.empty() && run.blocks.back().node->Level() >= level) {
    const OpenBlock block = run.blocks.back();
    run.blocks.pop_back();
    run.generator->CloseBlock(run, block);
  }
}

void WriteStatement(GenerationRun& run, Node* node, const Statement& statement) {
  const std::string comment = statement.hasComment ? "" : WriteFileComment(run, node);
  const auto indent = NodeIndent(run, node);
  if (!indent) return;
  std::string line = *indent + ExpandLineBreaks(statement.text, *indent);
  if (!comment.empty()) {
    const std::string_view last = std::string_view(line).substr(line.rfind('\n') + 1);
    line.append(std::max<size_t>(1, GetPadToIndentStop(TextWidth(last), IndentOf(run.language))), ' ');
    line += IndentContinuationLines(comment, node->Level());
  }
  run.out.Line(node, line);
}

}  // namespace

WalkProgress::WalkProgress(const GenerationRun& run, const Node* first, const Node* last)
    : run_(run), start_(first->Owner().IndexOf(first)), end_(last->Owner().IndexOf(last)), shown_(start_) {}

bool WalkProgress::Reaches(const Node* node) {
  const size_t index = node->Owner().IndexOf(node);
  if (index > end_) return false;
  const size_t count = end_ - start_ + 1;
  if (index >= shown_ + std::max<size_t>(1000, count / 10)) {
    shown_ = index;
    ShowProgress({index - start_ + 1, count, "ｿｰｽ生成中... ", "Generating src... ", run_.fileName, false});
  }
  return true;
}

void Generator::GenerateNodes(GenerationRun& run, Node* first, Node* last) const {
  WalkProgress progress(run, first, last);
  const size_t outerBlocks = run.blocks.size();
  Continuation continuation;
  for (Node* node = first; node && progress.Reaches(node) && !IsGlossaryNode(node);) {
    if (IsSettingNode(node)) {
      node = node->NextOutside();
      continue;
    }
    ClassifyNode(node);
    CloseBlocks(run, node->Level() + 1);
    const bool continues = continuation.Continues(run, node);
    if (!continues) CloseBlocks(run, node->Level());
    if (WriteLanguageNotes(run, node)) {
      node = node->NextOutside();
      continue;
    }
    const Statement statement = MakeStatement(run, node);
    const bool takesOver = continues && statement.opensBlock;
    if (takesOver) run.blocks.pop_back();
    if (!statement.text.empty()) WriteStatement(run, node, statement);
    if (statement.opensBlock) run.blocks.push_back({node, statement.close});
    if (statement.hasRelations) WriteRelationMembers(run, node);
    node = statement.skipsSubtree ? node->NextOutside() : node->Next();
  }
  while (run.blocks.size() > outerBlocks) CloseBlocks(run, run.blocks.back().node->Level());
}
