// The days that the tasks of a schedule really took, written behind their plans: "build (3日) # 4".
#include <optional>
#include <string>

#include "base/dates.h"
#include "base/text.h"
#include "base/text_fields.h"
#include "editing/edit.h"
#include "outline/document.h"
#include "outline/node_setters.h"
#include "outline/node_tests.h"
#include "outline/node_text.h"
#include "outline/panes.h"
#include "settings/command.h"

namespace {

bool IsDateNode(const Node* node, TNodeKind kind) { return node->rec.kind == kind && !IsInterfaceLeafNode(node); }

// Among the dates that follow the task, the first that is called like its start.
std::optional<NodeDate> FindEnd(const Node* task, const std::string& name) {
  for (const Node* node = task->NextSibling(); node && IsDateNode(node, nkOut); node = node->NextSibling()) {
    if (node->rec.name == name) return ParseNodeDate(node, false);
  }
  return std::nullopt;
}

void SetRealDurations(Command&) {
  Document& document = FocusedDocument();
  std::optional<NodeDate> start;
  bool changed = false;
  for (Node* node = document.tree.Root()->Next(); node; node = node->Next()) {
    if (IsDateNode(node, nkIn)) {
      start = ParseNodeDate(node, false);
      continue;
    }
    const std::string head = GetNodeHeadText(node);
    if (!start || !IsFuncOrVirtualNode(node) || ParseTaskDuration(head).days <= 0) continue;
    const auto end = FindEnd(node, start->name);
    if (!end) continue;
    const long days = DayNumber(end->date) - DayNumber(start->date) + 1;
    SetNodeHead(node, std::string(TrimRight(SplitAt(head, "#").before)) + " # " + std::to_string(days));
    changed = true;
  }
  if (changed) NotifyTreeChanged(document);
}
const CommandEntry setRealDurations{"SetRealDurations", SetRealDurations};

}  // namespace
