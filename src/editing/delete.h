// Deleting what mark and selection delimit.
#pragma once

#include "outline/document.h"

enum class Deletion { Cut, Delete, WithoutCopy };

// Of the root, which is selected after opening, all children go and the outline is empty: only a yes may do that,
// unless the user cuts. False, too, when none are left: what went before stays on the clipboard.
bool MayGo(const Document& document, const Node* first, Deletion way);

// The selected node, or the marked range in any of its shapes. Nothing goes without a copy on the clipboard but what
// the user wants deleted without one.
void DeleteOperand(Document& document, Deletion way);

// A column, or all columns from there on: the same places go in the rows that follow.
void DeleteFollowingSamePositions(Document& document, bool toTheEnd);
