// The commands that write running numbers in front of the names of siblings.
#include <algorithm>

#include "base/text.h"
#include "editing/edit.h"
#include "editing/program/operand.h"
#include "outline/item_numbers.h"
#include "outline/markup.h"
#include "outline/node_setters.h"
#include "outline/panes.h"
#include "outline/parts.h"
#include "outline/title.h"
#include "platform/messages.h"
#include "settings/command.h"
#include "settings/lists.h"
#include "settings/prompts.h"

namespace {

struct NumberItem {
  std::string_view variant;
  bool again = false;  // takes the place of the old number, the first word
  bool asks = false;   // for a template
  bool region = false;
};
constexpr NumberItem kNumberItems[] = {
    {"number"},
    {"number-by", false, true},
    {"again", true},
    {"again-by", true, true},
    {"region", false, false, true},
    {"region-again", true, false, true},
};

std::string NumberedName(const std::string& name, const std::string& number, bool again) {
  const TextPair words = SplitAt(name, " ");
  if (again && !words.found) return number + name;
  const std::string rest(again ? words.after : name);
  return number.empty() ? rest : number + " " + rest;
}

void NumberChildrenCommand(Command& command) {
  const auto* row = RowOf(kNumberItems, command);
  if (!row) return;
  if (row->asks && !AskForList(Say("番号設定", "Set Number"), Lists.numberTemplates, 300)) return;
  Document& document = FocusedDocument();
  const std::vector<Node*> nodes =
      row->region ? TakeOperand(document).nodes : SiblingsFrom(document.tree.Selected()->FirstChild());
  if (nodes.empty()) return;
  const std::string pattern = row->asks ? Lists.numberTemplates.Current() : "1.";
  const TreeEdit edit(document, Reason::Replacing);
  if (row->again) NoteLoss(document.tree);  // a first word that was no number goes as well
  int number = 1;
  for (Node* node : nodes) {
    if (!node->Parent() || IsInNoteNode(node) || IsOwnRow(node) || IsWrittenAsTag(node)) continue;
    SetNodeName(node, NumberedName(node->rec.name, FormatNumberByTemplate(number++, pattern), row->again));
  }
}
const CommandEntry numberChildrenCommand{"NumberChildrenCommand", NumberChildrenCommand};

}  // namespace
