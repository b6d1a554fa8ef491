#include "editing/search/table_replace.h"

#include "base/text.h"
#include "editing/edit.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "settings/command.h"

ReplaceTable::ReplaceTable(const Tree& tree) {
  for (const Node* node = tree.At(1); node; node = node->Next()) {
    const std::string pattern = node->rec.name;
    if (!pattern.empty()) rows_.emplace_back(pattern, ReplaceAll(GetNodeBodyText(node), kLineMark, "\n"));
  }
}

std::string ReplaceTable::Apply(std::string text) const {
  for (const auto& [pattern, replacement] : rows_) text = pattern.ReplaceAll(text, replacement);
  return text;
}

namespace {

void ReplaceTextsUsingTableTree(Command&) {
  Document& document = MainDocument();
  const ReplaceTable table(WorkDocument().tree);
  const TreeEdit edit(document, Reason::Replacing);
  for (Node* node = document.tree.Root(); node; node = node->Next()) {
    const std::string body = DecodeLineBreaks(GetNodeBodyText(node)), changed = table.Apply(body);
    if (!body.empty() && changed != body) SetNodeBodyWithPreview(node, changed);
  }
}
const CommandEntry replaceTextsUsingTableTree{"ReplaceTextsUsingTableTree", ReplaceTextsUsingTableTree};

}  // namespace
