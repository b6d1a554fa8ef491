// Members and items of a list that stands over several lines, as rows below it: "a: 1," is "a (out) //   1", "f(x) {"
// is "f ()" with "x (in) &" below. The list sets their commas, but for one behind the last of them.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "entry/lines/source_lines.h"
#include "entry/rows/statement_rows.h"

// An element without the comma behind it, which the list sets.
std::string WithoutListComma(const SourceLine& element, int language);
// The rows that could say it then.
std::vector<StatementRow> ListRows(std::string_view element, bool opensBlock, int language);
