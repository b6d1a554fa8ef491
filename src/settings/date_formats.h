// Expressions that recognise dates and times written in the formats of the settings.
#pragma once

#include <string>
#include <string_view>

std::string DatePattern(std::string_view format);
std::string TimePattern(std::string_view format);  // matches anywhere in a text

// In the formats in force.
std::string WeblogTimePattern();  // at the end of a line
std::string MemoTimePattern();
