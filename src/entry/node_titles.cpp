#include "entry/node_titles.h"

#include "base/text.h"
#include "outline/title.h"

std::string GetItemDlgSignSuffix(uint32_t signs) {
  constexpr int kOrder[] = {12, 1, 2, 3, 5, 6, 4, 8, 7, 0, 9, 10, 11};
  std::string text;
  for (const int sign : kOrder) {
    if (signs & (1u << sign)) text += NodeSignMarkers[sign];
  }
  return text;
}

std::string MergeNodeTitles(std::string_view first, std::string_view second, bool keepVirtual) {
  const ParsedTitle parsed = ParseTitle(first);
  TNodeRec merged = parsed.rec;
  if (parsed.nameCut) merged.name = parsed.title.substr(0, parsed.nameLength);
  const TNodeRec other = ParseTitle(second).rec;
  merged.signs |= other.signs;
  if (keepVirtual && other.kind == nkVirtual) merged.kind = nkVirtual;
  return ComposeTitle(merged);
}

std::string GetNodeTextAsComment(const Node* node, bool cutAtBreak) {
  if (node->text.empty() || Trim(node->text) == "%%") return {};
  const TextPair lines = SplitAt(node->text, kLineMark);
  if (!cutAtBreak || !lines.found) return " // " + node->text;
  return " // " + std::string(lines.before) + " ...";
}
