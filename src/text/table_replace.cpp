// The text of a panel with an outline as its table of replacements.

#include <string>
#include <utility>
#include <vector>

#include "base/regex.h"
#include "base/text.h"
#include "editing/edit.h"
#include "outline/document.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/panel_text.h"
#include "outline/tree.h"
#include "platform/memo.h"
#include "settings/command.h"
#include "text/panel_edit.h"

namespace {

// An outline as a table of replacements: each name is a pattern, its text takes the place of what matches.
class ReplaceTable {
 public:
  explicit ReplaceTable(const Tree& tree) {
    for (Node* node = tree.At(1); node; node = node->Next()) {
      const std::string pattern = node->rec.name;
      if (!pattern.empty()) rows_.emplace_back(pattern, ReplaceAll(GetNodeBodyText(node), kLineMark, "\n"));
    }
  }
  std::string Apply(std::string text) const {  // row by row, each to what the one before it made
    for (const auto& [pattern, replacement] : rows_) text = pattern.ReplaceAll(text, replacement);
    return text;
  }

 private:
  std::vector<std::pair<Regex, std::string>> rows_;
};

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

// With the second tree as its table, the text of a page is changed on another one.
TabPage* TargetOf(const TabPage* page) {
  if (page == &EditPanel()) return &Edit2Panel();
  if (page == &Edit2Panel() || page == &SrcPanel()) return &Src2Panel();
  return page == &Src2Panel() ? &Edit2Panel() : nullptr;
}

bool ReplaceByDocument(PanelText& panel, Command&) {
  panel.text = ReplaceTable(MainDocument().tree).Apply(panel.text);
  panel.PlaceCaret(0);
  return true;
}

void ConvertMemoUsingTreeAsTable(Command& command) {
  if (command.variant == "document") return EditActivePanel(ReplaceByDocument, command);
  const TabPage* source = ActiveTextPage();
  TabPage* target = TargetOf(source);
  if (!target) return;
  if (target->memo->ReadOnly()) return;
  PutText(*target, ReplaceTable(WorkDocument().tree).Apply(source->memo->Text()));
  target->memo->Select(0);
}
const CommandEntry convertMemoUsingTreeAsTable{"ConvertMemoUsingTreeAsTable", ConvertMemoUsingTreeAsTable};

}  // namespace
