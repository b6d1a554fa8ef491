// Names that stand in quotes: types of Python that come later, 'def pack(boxes: "list[Box]") -> "Box"', what a module
// exports and, in Perl, what a package is derived from.
#pragma once

#include <string>

#include "outline/tree.h"

// The title or the source of a row with blanks in place of these quotes. Other texts stay.
std::string WithoutQuotesOfNames(const Node* row, std::string text, bool isTitle);
