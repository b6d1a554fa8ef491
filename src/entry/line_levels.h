// How deep the lines of a source stand, which come one by one and without the blanks before them.
#pragma once

#include <string>
#include <string_view>
#include <vector>

inline constexpr int kWithinText = -1;  // a quoted text or comment goes on there: each blank is its own

std::vector<int> LevelsOfLines(std::string_view source, int language);
std::string IndentLines(std::string_view source, int language);
