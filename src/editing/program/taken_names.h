// Names that a source takes where it stands, and that have no row of their own: what a lambda is given, what a loop
// goes through, what a handler catches.
#pragma once

#include <optional>
#include <string_view>

#include "outline/names.h"
#include "outline/tree.h"

struct TakenName {
  size_t begin = 0, end = 0;  // of the text that knows it
  bool isBelow = false;       // so do the rows below
  bool isOfFunction = false;  // "for x in list" of Python: all of it does
};
// Whether the name that stands there in the title or the source of the row is taken there.
std::optional<TakenName> TakenAt(const Node* row, std::string_view text, const NameUse& use, bool isTitle);
