// Sources whose blocks stand in braces.
#pragma once

#include "entry/source_lines.h"

std::vector<SourceLine> SplitAtBraces(std::string_view source, int language, bool isTyped);
