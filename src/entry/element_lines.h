// Pages and other markup as the lines that somebody would type: a tag each, the text between them, the lines of
// scripts.
#pragma once

#include "entry/source_lines.h"

size_t EndOfPhp(std::string_view page, size_t start);  // behind the "?>", which a text in the code can hold too
std::vector<SourceLine> SplitIntoElements(std::string_view source, int language);
