// The one way from a line of source to nodes, for whoever takes one: the node input dialog, a plain Enter, an imported
// text. What the nodes write is compared with the line; where it says something else, the line stays as it was typed.
#pragma once

#include <string_view>

#include "entry/conversion/convert_line.h"
#include "entry/line_place.h"
#include "entry/verbatim.h"

// The line as the place reads it, to be changed by a user or entered.
ConvertedLine ReadSourceLine(LinePlace at, std::string_view typed, const EntryState& state);

// The line goes on with a statement or a comment before this place, and is no node's text whatever it looks like.
bool GoesOnWithStatement(LinePlace at, std::string_view line, int language);
// A node's text that was typed as such can turn out to begin a statement too: "$compiler" before "->run()".
void NoteTypedLine(const EnteredLine& entered, std::string_view typed);
// Also lines that end a block or go on with it: "}", "} else {", "});", "end".
EnteredLine EnterSourceLine(LinePlace at, const ConvertedLine& line);
EnteredLine EnterSourceLine(LinePlace at, std::string_view line);
