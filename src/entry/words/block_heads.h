// Heads of blocks that come without the sign that opens the block.
#pragma once

#include <string_view>

#include "entry/words/line_place.h"

// The row whose block a "{" opens that was typed alone behind it: "main () // int", "h1 ()", which hold no lines yet.
// Null: the "{" opens a block of its own.
Node* HeadOpenedBy(std::string_view line, LinePlace at);
// What ends the head of a block where nobody typed it: ":" behind "if x > 5" of Python, "{" behind "while ($n)" of
// Perl, "Then" behind "If n = 3" of Basic. Empty for whole ones and other lines.
std::string_view MissingEndOfHead(std::string_view line, LinePlace at);
