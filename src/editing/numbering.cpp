// The commands that write running numbers: in front of the names of siblings, and as the names of files.
#include <optional>
#include <string>

#include "base/text.h"
#include "editing/edit.h"
#include "outline/document.h"
#include "outline/file_names.h"
#include "outline/item_numbers.h"
#include "outline/markup.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/panes.h"
#include "outline/parts.h"
#include "platform/messages.h"
#include "settings/command.h"
#include "settings/lists.h"
#include "settings/prompts.h"

namespace {

std::string NumberedName(const std::string& name, const std::string& number, bool again) {
  const TextPair words = SplitAt(name, " ");
  if (again && !words.found) return number + name;
  const std::string rest(again ? words.after : name);
  return number.empty() ? rest : number + " " + rest;
}

void NumberChildrenCommand(Command& command) {
  const bool again = Contains(command.variant, "again");  // in place of the old number, the first word
  const bool asks = command.variant.ends_with("-by");
  if (asks && !AskForList(Say("番号設定", "Set Number"), Lists.numberTemplates, 300)) return;
  Document& document = FocusedDocument();
  const std::vector<Node*> nodes = command.variant.starts_with("region")
                                       ? TakeOperand(document).nodes
                                       : SiblingsFrom(document.tree.Selected()->FirstChild());
  if (nodes.empty()) return;
  const std::string pattern = asks ? Lists.numberTemplates.Current() : "1.";
  const TreeEdit edit(document, Reason::Replacing);
  KeepLinksTo(nodes);
  int number = 1;
  for (Node* node : nodes) {
    if (!node->Parent() || IsInNoteNode(node) || IsOwnRow(node) || IsWrittenAsTag(node)) continue;
    SetNodeName(node, NumberedName(node->rec.name, FormatNumberByTemplate(number++, pattern), again));
  }
}
const CommandEntry numberChildrenCommand{"NumberChildrenCommand", NumberChildrenCommand};

// The next name of a series, with as many digits at least.
std::string NumberedName(const NumberedFileName& name) {
  const std::string number = std::to_string(name.number);
  return name.prefix + (number.size() < name.digits ? std::string(name.digits - number.size(), '0') : "") + number +
         name.suffix;
}

// Each series is asked for once: "a01.txt", "a02.txt" become "x005.txt", "x006.txt".
void NumberHeads(Command&) {
  Document& document = FocusedDocument();
  const TreeEdit edit(document, Reason::Replacing);
  std::optional<NumberedFileName> series;
  NumberedFileName next;
  for (Node* node = document.tree.Root()->Next(); node; node = node->Next()) {
    const std::string body = GetNodeBodyText(node);
    const NumberedFileName name = SplitNumberedFileName(body);
    if (name.number < 0) continue;
    if (series && EqualsNoCase(series->prefix, name.prefix) && EqualsNoCase(series->suffix, name.suffix)) {
      ++next.number;
    } else {
      series = name;
      const auto answer = AskForText(Say("一連番号設定", "Set seq num"), body);
      if (!answer) return;
      next = SplitNumberedFileName(*answer);
      if (next.number < 0) return;
    }
    SetNodeHead(node, NumberedName(next));
  }
}

const CommandEntry numberHeads{"NumberHeads", NumberHeads};

}  // namespace
