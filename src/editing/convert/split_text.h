// Texts divided into the pieces that become nodes.
#pragma once

#include <string>
#include <string_view>
#include <vector>

struct Paragraph {
  std::string text;
  int firstLine = 0, lastLine = 0;  // from 1
};
// A blank line ends a paragraph and belongs to it; with keepsIndented only behind a line that stands at the left end.
// The line break that ends the text is asked for too: whatever follows the line before the last break is one paragraph
// with it. A text without a line break gives none.
std::vector<Paragraph> SplitAtBlankLines(std::string_view text, bool keepsIndented);

// Ends a block at an empty line only before a line that stands at the left end.
std::vector<std::string> SplitBeforeUnindented(std::string_view text);

// A line that begins, behind blanks, with one of the characters opens a section. What stands before the first one is a
// section without a mark.
struct MarkedSection {
  std::string mark;
  std::string text;  // with its mark
};
std::vector<MarkedSection> SplitAtHeaderChars(std::string_view text, std::string_view headerChars);

std::string WithoutCommonIndent(std::string_view text);
