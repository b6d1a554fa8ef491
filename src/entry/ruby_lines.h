// Ruby: a block begins with a word or a brace anywhere in a line, and "end" or "}" ends it.
#pragma once

#include "entry/source_lines.h"

std::vector<SourceLine> SplitRuby(std::string_view source, int language, bool isTyped);
