// Entries of an outline that are numbered by their day.
#pragma once

#include <optional>
#include <string>

#include "outline/tree.h"

// Nodes named after a date, as settings describe it. What stands below one is none.
struct DateNumber {
  std::string number, twoDigits;
};
std::optional<DateNumber> FindDateNumber(const Node* node);
