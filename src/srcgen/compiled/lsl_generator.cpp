// LSL: states and event handlers, statements as in C.
#include "base/text.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "outline/setting_nodes.h"
#include "outline/type_heads.h"
#include "srcgen/compiled/c_family.h"
#include "srcgen/compiled/c_generator.h"
#include "srcgen/compiled/c_heads.h"
#include "srcgen/compiled/c_statements.h"

namespace {

bool IsState(const GenerationRun& run, const Node* node) {
  return IsFuncNode(node) &&
         (KeywordSet{kwDefault, kwState}(run.KeywordOf(node)) || TypeHeadOf(node).keyword == "state");
}
// Nothing is declared ahead of its definition.
bool IsDefinition(const GenerationRun& run, const Node* node) {
  const Node* holder = MemberOwner(node);
  return IsFuncNode(node) && run.KeywordOf(node) == kNoKeyword &&
         (holder->Parent() ? IsState(run, holder) : IsAtTop(run.document.role));
}

class LslGenerator : public CGenerator {
 public:
  using CGenerator::CGenerator;
  Statement MakeStatement(GenerationRun& run, Node* node) const override {
    if (IsFuncNode(node) && run.KeywordOf(node) == kwDefault) return MakeCBlock(run, node);
    Statement statement = CGenerator::MakeStatement(run, node);
    if (IsDefinition(run, node) && statement.text.ends_with(");")) {
      const bool hasRemarks = FindChild(node, IsPatternOrCommentNode);
      statement.text.replace(statement.text.size() - 1, 1, hasRemarks ? " {" : " {}");
      if (hasRemarks) statement = {.text = statement.text, .block = BlockEnd()};
    }
    if (IsFuncNode(node) && TypeHeadOf(node).keyword == "state") statement.text = ReplaceAll(statement.text, "()", "");
    if (IsLabelNode(node) && !node->HasChildren()) statement.text += ';';
    return statement;
  }
};

constexpr BlockForm kBlocks[] = {{{kwDefault}, "", "default {"}, {{kwState}, "", "%n%H {"}};
constexpr LineForm kLines[] = {{{kwJump, kwState}, "", "%n%H;"}};
constexpr CommentForm kSlashes = {"//", "// ", "//"};

const LslGenerator generator{{.endless = "1", .bareCalls = " return throw ", .namesValueWithItsBrackets = false}};
const LanguageEntry entry{LanguageSet::Of(kLSL),
                          generator,
                          {.comment = kSlashes,
                           .linePrefix = "// ",
                           .continuations = {kwElse, kwElseIf},
                           .blocks = kBlocks,
                           .familyBlocks = kCBlocks,
                           .lines = kLines,
                           .familyLines = kCLines,
                           .untilTest = "while (!(%c))"}};

}  // namespace
