// Types that Python names in quotes, since they come later: 'def pack(boxes: "list[Box]") -> "Box"'.
#pragma once

#include <string>

#include "outline/tree.h"

// The title or the source of a row with blanks in place of these quotes. Other texts stay.
std::string WithoutQuotesOfTypes(const Node* row, std::string text, bool isTitle);
