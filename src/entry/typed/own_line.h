// The line of source that a row shows to its user.
#pragma once

#include <string_view>

#include "outline/tree.h"

// Whether the text is what the row's source shows: its line, or the first one where it writes several.
bool IsOwnLine(Node* node, std::string_view typed, int language);
