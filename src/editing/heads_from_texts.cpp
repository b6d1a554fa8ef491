// New heads made from what the bodies of nodes say: the files of a numbered series.
#include <optional>
#include <string>

#include "base/text.h"
#include "editing/edit.h"
#include "outline/document.h"
#include "outline/file_names.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/panes.h"
#include "platform/messages.h"
#include "settings/command.h"
#include "settings/prompts.h"

namespace {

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
