#include "srcgen/script/text_blocks.h"

#include "outline/node_kinds.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "srcgen/source_text.h"
#include "srcgen/statements.h"

std::string HereDocumentBehind(const GenerationRun& run, const Node* statement) {
  if (IsPatternOrCommentNode(statement)) return {};
  const Node* marker = GetPrevCodeSibling(statement);
  while (marker && IsUsedCall(marker)) marker = GetPrevCodeSibling(marker);
  const bool isPhp = IsPhpLanguage(run.language);
  const std::string_view start = isPhp ? "<<<" : "<<";
  if (!IsInNode(marker) || !marker->rec.name.starts_with(start) || marker->rec.name.size() == start.size()) return {};

  std::string_view word = std::string_view(marker->rec.name).substr(start.size());
  const bool mayBeIndented = word.starts_with('-') || word.starts_with('~');
  if (mayBeIndented) word.remove_prefix(1);
  if (word.size() > 1 && (word[0] == '"' || word[0] == '\'')) word = word.substr(1, word.size() - 2);
  const std::string text = DecodeLineBreaks(SourceBody(marker));
  const std::string indent = mayBeIndented && !isPhp ? NodeIndent(run, statement) : "";
  return text + (text.empty() ? "" : "\n") + indent + std::string(word) + (isPhp ? ";" : "");
}
