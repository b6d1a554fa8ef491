// What the rows of a class mean depends on their place: the bases lead them, and a class without any row can be a base
// or an object itself. Moving and deleting changes neither.
#pragma once

#include <optional>

#include "outline/next_line.h"

// Where a row goes that was to go there: below the bases of a class. Nothing for a base that would go below a member.
std::optional<LinePlace> TargetAmongBases(const Node* moved, LinePlace target);

// Called before rows come into an owner or leave it. Who empties a block types its next line there. Where a
// class or a routine would be something else without any row, a base, a call, a declaration, an empty one takes the
// place of the last at the end of the command, until others come. What held nothing before the rows came holds nothing
// again.
void NoteRowsChange(Node* owner);
void FillEmptiedBlocks();
