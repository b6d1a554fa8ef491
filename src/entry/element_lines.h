// Pages and other markup as the lines that somebody would type: a tag each, the text between them, the lines of
// scripts. An element that holds a text alone is one line, and so is a text with the words that it marks.
#pragma once

#include "entry/source_lines.h"

// The "?>" that ends the code, which a text in that can hold too; npos for none.
size_t FindEndOfPhp(std::string_view page, size_t start);
size_t EndOfPhp(std::string_view page, size_t start);  // behind it

std::vector<SourceLine> SplitIntoElements(std::string_view source, int language, bool isTyped);
