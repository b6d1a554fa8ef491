// Sources whose statements end with their line or with a word: Python, Ruby, Basic, SQL.
#pragma once

#include "entry/source_lines.h"

std::vector<SourceLine> SplitAtLineEnds(std::string_view source, int language, bool isTyped);
