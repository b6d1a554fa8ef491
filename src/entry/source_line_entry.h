// The one way from a line of source to nodes, for whoever takes one: the node input dialog, a plain Enter, an imported
// text. What the nodes write is compared with the line; where it says something else, the line stays as it was typed.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "entry/conversion/convert_line.h"
#include "entry/line_place.h"
#include "entry/verbatim.h"

// The line as the place reads it, to be changed by a user or entered.
ConvertedLine ReadSourceLine(LinePlace at, std::string_view typed, const EntryState& state);

// The line goes on with a statement or a comment before this place, and is no node's text whatever it looks like.
bool GoesOnWithStatement(LinePlace at, std::string_view line, int language);
// Lines before this place were kept as they were typed, and their block is open: whatever comes belongs to it.
bool GoesOnWithKeptLines(LinePlace at);
// A node's text that was typed as such can turn out to begin a statement too: "$compiler" before "->run()".
void NoteTypedLine(const EnteredLine& entered, std::string_view typed);
// Also lines that end a block or go on with it: "}", "} else {", "});", "end".
EnteredLine EnterSourceLine(LinePlace at, const ConvertedLine& line);
EnteredLine EnterSourceLine(LinePlace at, std::string_view line);
// The head of a block that is to hold nodes which are there already; it may come without its brace.
Node* EnterHeadOfBlock(LinePlace at, const ConvertedLine& line);

// --- For typed_lines.cpp and the import, which compare whole routines with what their nodes write

EnteredLine EnterLineAlone(LinePlace at, std::string_view line);
EnteredLine EnterLineAlone(LinePlace at, const ConvertedLine& line, bool keepsIt = false);  // "keeps": as it was typed
std::optional<ConvertedLine> ReadPlainLine(
    LinePlace at, std::string_view line);  // as a user finds the dialog; nothing for a blank one
bool HasSource(int language);
void Remember(Node* first, Node* last, std::string lines);
void GiveLastSigns(uint32_t signs);  // to what was entered last
bool IsBehindLast(LinePlace at);     // the place follows the line that was entered last
bool IsUnfinished(int language);     // that line: "int f(int a)", "if (a)", "x = a +"
// Behind the one statement of "if (a)" goes on what follows that.
LinePlace BehindSingleStatements(LinePlace at);
