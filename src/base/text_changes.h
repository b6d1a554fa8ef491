// What has to change in a text to make another one of it. Most commands leave most of a text alone.
#pragma once

#include <string_view>
#include <vector>

struct TextChange {
  size_t start = 0, length = 0;  // in the old text
  std::string_view text;         // of the new one
};
// From the first to the last difference, line by line when there are as many lines as before. The first change is
// first.
std::vector<TextChange> ChangesBetween(std::string_view before, std::string_view after);
