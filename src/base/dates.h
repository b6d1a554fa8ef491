// Dates with an explicit format each time; nothing here remembers one.
#pragma once

#include <optional>
#include <string>
#include <string_view>

struct DateTime {
  int year = 0, month = 0, day = 0, hour = 0, minute = 0, second = 0;
  auto operator<=>(const DateTime&) const = default;
};

// yyyy yy, mm m, dd d, hh h, nn n (also mm m behind an hour), ss s in either case; mmm mmmm ddd dddd the names of month
// and day; am/pm, which makes 13 h 1 h; a text in quotes stands for itself.
std::string FormatDate(const DateTime& time, std::string_view format, bool japanese = false);

// Reads "2026/3/7" and the like by the order of the fields in the format; two-digit years count from 1950 to 2049.
std::optional<DateTime> ParseDate(std::string_view text, std::string_view format = "yyyy/mm/dd");

int DayOfWeek(const DateTime& date);   // 0 is Sunday
long DayNumber(const DateTime& date);  // days since 1970-01-01
DateTime FromDayNumber(long day);
bool IsRealDate(const DateTime& date);
