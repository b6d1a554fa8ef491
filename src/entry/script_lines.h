// Sources whose statements end with their line: Python, Ruby, Basic.
#pragma once

#include "entry/source_lines.h"

std::vector<SourceLine> SplitAtLineEnds(std::string_view source, int language);
