// Pages and other markup as the lines that somebody would type: a tag each, the text between them, the lines of
// scripts.
#pragma once

#include "entry/source_lines.h"

std::vector<SourceLine> SplitIntoElements(std::string_view source, int language);
