// Dividing the text of a panel where its caret or selection is.
#pragma once

#include <string>
#include <string_view>

enum class TitleUse { None, Kept, Taken };  // whether the selection, or the first line, names the new node
struct SeparatedText {
  std::string before;
  std::string title;       // in one line
  std::string rest;        // with the title unless it was taken
  bool fromStart = false;  // the selected title begins the text
};
SeparatedText SeparateAt(std::string_view text, size_t start, size_t length, TitleUse use);
