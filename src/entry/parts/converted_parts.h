// The conversion (convert_line.h) at a place of a tree, for those who ask for it: Ctrl+J in the node input
// dialog, and the options that want the parts of a statement in rows of their own.
#pragma once

#include <string_view>

#include "entry/parts/convert_line.h"
#include "entry/words/line_place.h"

ConvertedLine ConvertAt(LinePlace at, std::string_view typed, const EntryState& state);

// Whether the parts of the line would write what was typed: the tree is the same afterwards.
bool WritesInParts(LinePlace at, const ConvertedLine& line);
