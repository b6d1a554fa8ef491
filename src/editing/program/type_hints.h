// Names that stand in quotes: types of Python that come later, 'def pack(boxes: "list[Box]") -> "Box"', and what a
// package of Perl exports or is derived from.
#pragma once

#include <string>

#include "outline/tree.h"

// The title or the source of a row with blanks in place of these quotes. Other texts stay.
std::string WithoutQuotesOfNames(const Node* row, std::string text, bool isTitle);
