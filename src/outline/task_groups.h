// Rows that are done or open and hold others: they say what these say. The tree tells here which of them may say
// something else now, and who changed it asks.
#pragma once

#include <vector>

#include "outline/tree.h"

// Something below the row came, went, got another kind or was excluded. Rows that come together stay as they were
// elsewhere.
void NoteGroup(Node* row, bool losesTask = false);

struct ChangedGroup {
  NodeRef row;
  bool lostTask = false;
};
std::vector<ChangedGroup> TakeChangedGroups();  // since somebody asked last, in any tree

inline bool IsDoneOrOpen(const Node* node) { return node->rec.kind == nkClass || node->rec.kind == nkVirtual; }
