// Messages of compilers and interpreters: the source line that one of them names.
#pragma once

#include <optional>
#include <string>
#include <vector>

// From the caret's line on, beginning again at the first one; nothing when no message names a line.
std::optional<int> ParseErrorLine(const std::vector<std::string>& lines, size_t caretLine, int language);
