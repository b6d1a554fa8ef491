// Members and items of a list that stands over several lines, as rows below it: "a: 1," is "a (out) //   1", "f(x) {"
// is "f ()" with "x (in) &" below. The list sets their commas, but for one behind the last of them.
#pragma once

#include <string>

#include "entry/lines/source_lines.h"
#include "entry/words/line_place.h"

// An element without the comma behind it, which the list sets.
std::string WithoutListComma(const SourceLine& element, int language);
// Makes the row of an element; null where none writes it.
Node* CreateListRow(LinePlace at, const SourceLine& element, int language);
