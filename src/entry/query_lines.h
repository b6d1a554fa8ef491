// SQL: statements up to their ";", the columns of a table, the statements of a routine.
#pragma once

#include "entry/source_lines.h"

std::vector<SourceLine> SplitQueries(std::string_view source, bool isTyped);
