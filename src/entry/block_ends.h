// Lines that end a block, and what they say beside that.
#pragma once

#include <string_view>

#include "outline/tree.h"

// Whether the line ends a block, and so has no node of its own: "}", "} while (x);", "} Point;", "end".
bool EndsBlock(std::string_view line, int language);
// Makes the block say what its last line does. Returns the last node that this made, or the block; null, with nothing
// changed, where no form of the block writes that line.
Node* GiveEnd(Node* block, std::string_view line, int language);
