// Deleting what mark and selection delimit.
#pragma once

#include "outline/document.h"

// The selected node, or the marked range in any of its shapes. Nothing goes without a copy on the clipboard, but a line
// of descent, whose lowest nodes stay, and what the user wants only cut.
void DeleteOperand(Document& document, bool copy = true);

// A column, or all columns from there on: the same places go in the rows that follow.
void DeleteFollowingSamePositions(Document& document, bool toTheEnd);
