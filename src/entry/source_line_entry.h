// The one way from a line of source to nodes, for whoever takes one: the node input dialog, a plain Enter, an imported
// text. What the nodes write is compared with the line; where it says something else, the line stays as it was typed.
#pragma once

#include <string>
#include <string_view>

#include "entry/conversion/convert_line.h"
#include "entry/last_line.h"
#include "entry/line_place.h"
#include "entry/read_line.h"
#include "entry/verbatim.h"

// The line goes on with a statement or a comment before this place, and is no node's text whatever it looks like.
bool GoesOnWithStatement(LinePlace at, std::string_view line, int language);
// Lines before this place were kept as they were typed, and their block is open: whatever comes belongs to it.
bool GoesOnWithKeptLines(LinePlace at);
// Also lines that end a block or go on with it: "}", "} else {", "});", "end".
EnteredLine EnterSourceLine(LinePlace at, const ConvertedLine& line);
EnteredLine EnterSourceLine(LinePlace at, std::string_view line);
// The head of a block that is to hold nodes which are there already; it may come without its brace.
Node* EnterHeadOfBlock(LinePlace at, const ConvertedLine& line);

// --- For typed_lines.cpp and the import, which compare whole routines with what their nodes write

EnteredLine EnterLineAlone(LinePlace at, std::string_view line);
EnteredLine EnterLineAlone(LinePlace at, const ConvertedLine& line, bool keepsIt = false);  // "keeps": as it was typed
