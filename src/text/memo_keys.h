// The keys that text panels handle themselves, behind those of the menus.
#pragma once

#include <string>
#include <string_view>

#include "platform/control.h"
#include "settings/panels.h"

bool HandleMemoKey(TabPage& slot, const KeyPress& press);  // true when the key was taken

// The indentation that Backspace goes back to from the end of this line's own: that of the nearest line above which
// stands further left.
std::string OuterIndent(std::string_view text, size_t lineStart, size_t indent);
// What Tab inserts at this column of a line: the rest of the indentation above, else blanks to the next stop.
std::string TabText(std::string_view text, size_t lineStart, size_t column, std::string_view unit);
