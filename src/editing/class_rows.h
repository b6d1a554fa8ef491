// What the rows of a class mean depends on their place: the bases lead them, and a class without any row can be a base
// or an object itself. Moving and deleting changes neither.
#pragma once

#include <optional>

#include "outline/tree.h"

struct RowTarget {
  Place place;
  Node* anchor;
};
// Where a row goes that was to go there: below the bases of a class. Nothing for a base that would go below a member.
std::optional<RowTarget> TargetAmongBases(const Node* moved, RowTarget target);

// Called before rows come into an owner or leave it. When the last one of a class goes, or the last statement of a
// routine that would only be declared without it, an empty row takes its place at the end of the command, until others
// come. What held nothing before the rows came holds nothing again.
void NoteRowsChange(Node* owner);
void FillEmptiedBlocks();
