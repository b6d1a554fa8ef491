// Lines that end a block, and what they say beside that.
#pragma once

#include <string>
#include <string_view>

#include "outline/tree.h"

// Whether the line ends a block, and so has no node of its own: "}", "} while (x);", "} Point;", "end".
bool EndsBlock(std::string_view line, int language);

// "} while (x > 0);" and "Loop While x > 0" give "while x > 0", which belongs to the "do" before it; empty for other
// lines.
std::string PostTestOf(std::string_view text, int language);

// Makes the block say what its last line does. Returns the last node that this made, or the block; null, with nothing
// changed, where no form of the block writes that line.
Node* GiveEnd(Node* block, std::string_view line, int language);
