// The conversion (convert_line.h) at a place of a tree, for those who ask for it: Ctrl+J in the node input
// dialog, and the options that want the parts of a statement in rows of their own.
#pragma once

#include <string_view>

#include "base/source_tokens.h"
#include "entry/parts/convert_line.h"
#include "entry/words/line_place.h"

ConvertedLine ConvertAt(LinePlace at, std::string_view typed, const EntryState& state);

// "next a" and "id //  + 2" of "id = next(a) + 2;", each as it stands, one behind the other: what the line shows, then
// what it leaves to be added. None where these rows write something else than was typed.
EnteredLine EnterParts(LinePlace at, const ConvertedLine& line, const SourceTokens& typed);
// Whether they would: the tree is the same afterwards.
bool WritesInParts(LinePlace at, const ConvertedLine& line);
