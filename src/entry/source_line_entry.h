// The one way from a typed line of source to rows, for whoever takes one: the node input dialog, a plain Enter. What is
// typed line by line is a text that grows, and its rows are read from that (source_reader.h).
#pragma once

#include <cstdint>
#include <string_view>

#include "entry/line_place.h"

// Also lines that end a block or go on with it: "}", "} else {", "});", "end".
// The user chose signs for the new nodes that their line doesn't say.
EnteredLine EnterSourceLine(LinePlace at, std::string_view typed, uint32_t chosenSigns = 0);
// The head of a block that is to hold nodes which are there already; it may come without its brace.
Node* EnterHeadOfBlock(LinePlace at, std::string_view typed, uint32_t chosenSigns = 0);

// The line is put below the selected row. Who leaves out its ";" means rows, not a text: "if (a)" above it holds as
// many as there will be.
void TypeInBlock(std::string_view line);
// The edit that entered the line is over, and a node is selected: the next line follows this one.
void GoOnTyping(const EnteredLine& line);
// The row holds the beginning of a statement, as it was typed: whatever is typed next to it goes on with that.
bool IsUnfinished(Node* row);
// The statement or the text that was typed before this place goes on with the line, whatever that looks like.
bool GoesOnWithTyped(LinePlace at, std::string_view line);
