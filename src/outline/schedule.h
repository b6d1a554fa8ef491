// Dates that an outline holds: plans, and entries numbered by their day.
#pragma once

#include <optional>
#include <string>

#include "base/dates.h"
#include "outline/node_kinds.h"

// A "_plan" of a node beside it: "2026/3/1 # 2026/3/7"; today without a text.
struct Plan {
  DateTime begin;
  std::optional<DateTime> end;
  std::string label;  // "Design - Begin Date"
};
std::optional<Plan> FindPlan(const Node* node);

// Nodes named after a date, as settings describe it. What stands below one is none.
struct DateNumber {
  std::string number, twoDigits;
};
std::optional<DateNumber> FindDateNumber(const Node* node);
inline bool IsDateNumberNode(const Node* node) { return FindDateNumber(node).has_value(); }
