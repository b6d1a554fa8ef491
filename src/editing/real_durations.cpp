// The tasks of a schedule: the days that they really took, written behind their plans, "build (3日) # 4", and rows for
// a project planner.
#include <optional>
#include <string>
#include <vector>

#include "base/dates.h"
#include "base/text.h"
#include "base/text_fields.h"
#include "editing/edit.h"
#include "outline/document.h"
#include "outline/node_kinds.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/panes.h"
#include "platform/toolkit.h"
#include "settings/command.h"

namespace {

bool IsDateNode(const Node* node, TNodeKind kind) { return node->rec.kind == kind && !IsInterfaceLeafNode(node); }

// Among the dates that follow the task, the first that is called like its start.
const Node* FindEndNode(const Node* task, const std::string& name) {
  const Node* node = task->NextSibling();
  while (node && IsDateNode(node, nkOut) && node->rec.name != name) node = node->NextSibling();
  return node && IsDateNode(node, nkOut) ? node : nullptr;
}

std::optional<NodeDate> FindEnd(const Node* task, const std::string& name) {
  const Node* end = FindEndNode(task, name);
  return end ? ParseNodeDate(end, false) : std::nullopt;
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

// Tasks follow one another from the date that begins their day; each names the row before it as what it waits for.
void CopyTaskRows(Command&) {
  std::optional<NodeDate> day;
  std::string start;
  std::vector<std::string> rows;
  int tasks = 0;
  bool isFirstOfDay = true;
  for (const Node* node = FocusedDocument().tree.Root()->Next(); node; node = node->Next()) {
    if (IsDateNode(node, nkIn)) {
      if (const auto date = ParseNodeDate(node, false)) {
        day = date;
        isFirstOfDay = true;
      }
      continue;
    }
    if (!day || !IsFuncOrVirtualNode(node)) continue;
    const std::string head = GetNodeHeadText(node);
    if (head.empty()) {
      rows.push_back(Join({"", node->rec.name, "0", start, start}, "\t"));
      continue;
    }
    const Node* end = FindEndNode(node, day->name);
    if (!end) continue;
    const TaskDuration task = ParseTaskDuration(head);
    if (task.days != -1) {
      start = FormatDate(day->date, "yyyy/mm/dd");
      day->date = FromDayNumber(DayNumber(day->date) + task.days);
    }
    if (task.days > 0) {
      const std::string before = tasks > 0 && !isFirstOfDay ? std::to_string(tasks) : "";
      rows.push_back(Join({"", node->rec.name, head, start, GetNodeHeadText(end), before, task.name}, "\t"));
      ++tasks;
    }
    isFirstOfDay = false;
  }
  if (!rows.empty()) SetClipboardText(Join(rows, "\n"));
}
const CommandEntry copyTaskRows{"CopyTaskRows", CopyTaskRows};

}  // namespace
