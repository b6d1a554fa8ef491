#include "outline/task_groups.h"

#include <utility>

#include "settings/busy.h"

static thread_local std::vector<ChangedGroup> changed;

void NoteGroup(Node* row, bool losesTask) {
  if (!row || !IsDoneOrOpen(row) || row->IsNew() || Busy::With(Reason::Loading)) return;
  if (changed.empty() || changed.back().row != row) changed.push_back({row});
  changed.back().lostTask |= losesTask;
}

std::vector<ChangedGroup> TakeChangedGroups() { return std::exchange(changed, {}); }
