// Lines that end a block, and what they say beside that.
#pragma once

#include <string_view>

#include "outline/tree.h"

// "}", "} while (x);", "} Point;", "end": no node of its own.
bool EndsBlock(std::string_view line, int language);
// The block says what its last line does. The last node that this made, or the block; null: no form of it writes that.
Node* EndAsTyped(Node* block, std::string_view line, int language);
