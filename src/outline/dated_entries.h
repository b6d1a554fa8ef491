// Outlines that are written like a diary: entries are named after their day and end with a time.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "outline/tree.h"

// Of a node named after a date, as settings describe it. What stands below one is none.
struct DateNumber {
  std::string number, twoDigits;
};
std::optional<DateNumber> FindDateNumber(const Node* node);

// The time at the end of an entry's text.
struct EntryTimeStamp {
  std::string text, digits;   // empty: it has none
  Node* missingIn = nullptr;  // the node whose text lacks it
};
EntryTimeStamp GetNodeTextTimeStamp(Node* node);

// Expressions that recognise what is written in a format, and in those of the settings.
std::string DatePattern(std::string_view format);
std::string TimePattern(std::string_view format);  // matches anywhere in a text
std::string WeblogTimePattern();                   // at the end of a line
std::string MemoTimePattern();
