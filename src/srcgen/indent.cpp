#include "srcgen/indent.h"

#include <algorithm>

#include "base/text.h"
#include "outline/node_language.h"
#include "outline/node_text.h"
#include "outline/parts.h"
#include "settings/option.h"
#include "srcgen/generator.h"

std::string Generator::IndentText(const GenerationRun& run, int level) const {
  const int units = std::max(0, level - run.baseLevel - run.levelShift);
  return run.baseIndent + Repeat(IndentOf(run.language), static_cast<size_t>(units));
}

std::string NodeIndent(const GenerationRun& run, const Node* node) {
  const Node* parent = node->Parent();
  const bool isInBlock = !run.blocks.empty() && run.blocks.back().node == parent;
  if (!parent || isInBlock || !(IsCommentLikeNode(parent) || IsTextBlockNode(parent))) {
    return run.generator->IndentText(run, node->Level() - 1);
  }
  if (!node->HasChildren() || !IsTextBlockNode(node->FirstChild())) return "";
  const std::string head = SourceHead(node->FirstChild());
  return head.substr(0, head.size() - TrimLeft(head).size());
}

std::string ExpandLineBreaks(std::string_view text, std::string_view indent) {
  std::string result = Contains(text, kLineMark) ? ReplaceAll(text, kLineMark, "\n") : std::string(text);
  if (indent.empty() || !Contains(result, "\n")) return result;
  return ReplaceAll(result, "\n", "\n" + std::string(indent));
}

std::string IndentContinuationLines(std::string_view text, int level) {
  const size_t blanks = option::DoNotIndent ? 0 : 2 * static_cast<size_t>(std::max(0, level));
  return ExpandLineBreaks(text, std::string(blanks, ' '));
}

void WriteIndentedLine(GenerationRun& run, Node* node, int level, std::string_view text) {
  const std::string indent = run.generator->IndentText(run, level);
  run.out.Line(node, text.empty() ? std::string() : indent + ExpandLineBreaks(text, indent));
}
