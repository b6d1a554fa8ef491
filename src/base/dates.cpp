#include "base/dates.h"

#include <algorithm>
#include <chrono>

#include "base/text.h"

namespace {

std::chrono::year_month_day Calendar(const DateTime& date) {
  return std::chrono::year(date.year) / std::chrono::month(static_cast<unsigned>(date.month)) /
         std::chrono::day(static_cast<unsigned>(date.day));
}

std::string Number(int value, size_t digits) {
  std::string text = std::to_string(value);
  return text.size() < digits ? std::string(digits - text.size(), '0') + text : text;
}

constexpr std::string_view kMonths[] = {"January", "February", "March",     "April",   "May",      "June",
                                        "July",    "August",   "September", "October", "November", "December"};
constexpr std::string_view kDays[] = {"Sunday", "Monday", "Tuesday", "Wednesday", "Thursday", "Friday", "Saturday"};
constexpr std::string_view kJapaneseDays[] = {"日", "月", "火", "水", "木", "金", "土"};

// "mmm" and "ddd" are the short names of the month and the day, "mmmm" and "dddd" the long ones.
std::string NameOf(const DateTime& time, char letter, bool isLong, bool japanese) {
  const auto day = static_cast<size_t>(DayOfWeek(time));
  if (japanese && letter == 'm') return std::to_string(time.month) + "月";
  if (japanese) return std::string(kJapaneseDays[day]).append(isLong ? "曜日" : "");
  const std::string_view name = letter == 'd' ? kDays[day] : kMonths[std::clamp(time.month, 1, 12) - 1];
  return std::string(isLong ? name : name.substr(0, 3));
}

// An "m" behind the hour is the minute, as in "hh:mm".
const int* FieldOf(const DateTime& time, char letter, bool afterHour) {
  const struct {
    char letter;
    const int* field;
  } fields[] = {{'m', afterHour ? &time.minute : &time.month},
                {'d', &time.day},
                {'h', &time.hour},
                {'n', &time.minute},
                {'s', &time.second}};
  for (const auto& entry : fields)
    if (entry.letter == letter) return entry.field;
  return nullptr;
}

}  // namespace

std::string FormatDate(const DateTime& time, std::string_view format, bool japanese) {
  constexpr std::string_view kHalf = "am/pm";
  const bool isHalved = FindNoCase(format, kHalf) != format.npos;
  std::string result;
  bool afterHour = false;
  for (size_t i = 0; i < format.size();) {
    const char c = LowerCase(format.substr(i, 1))[0];
    if (c == '"' || c == '\'') {
      const size_t end = std::min(format.find(format[i], i + 1), format.size());
      result += format.substr(i + 1, end - i - 1);
      i = end + 1;
      continue;
    }
    if (StartsWithNoCase(format.substr(i), kHalf)) {
      result += time.hour < 12 ? "am" : "pm";
      i += kHalf.size();
      continue;
    }
    size_t length = 1;
    while (i + length < format.size() && LowerCase(format.substr(i + length, 1))[0] == c) ++length;
    const size_t digits = std::min<size_t>(length, 2);
    const int* field = FieldOf(time, c, afterHour);
    if (c == 'y')
      result += length > 2 ? Number(time.year, 4) : Number(time.year % 100, 2);
    else if ((c == 'd' || (c == 'm' && !afterHour)) && length > 2)
      result += NameOf(time, c, length > 3, japanese);
    else if (c == 'h' && isHalved)
      result += Number((time.hour + 11) % 12 + 1, digits);
    else if (field)
      result += Number(*field, digits);
    else
      result += format.substr(i, length);
    if (c >= 'a' && c <= 'z') afterHour = c == 'h';
    i += length;
  }
  return result;
}

std::optional<DateTime> ParseDate(std::string_view text, std::string_view format) {
  DateTime date;
  size_t i = 0;
  const auto readNumber = [&](int& value) {
    while (i < text.size() && !IsDigit(text[i])) ++i;
    const size_t start = i;
    for (value = 0; i < text.size() && IsDigit(text[i]) && i - start < 5; ++i) value = value * 10 + text[i] - '0';
    return i > start;
  };
  char previous = 0;
  for (const char letter : LowerCase(format)) {
    if (letter == previous) continue;
    previous = letter;
    int* field = letter == 'y' ? &date.year : letter == 'm' ? &date.month : letter == 'd' ? &date.day : nullptr;
    if (field && !readNumber(*field)) return std::nullopt;
  }
  if (date.year < 100) date.year += date.year < 50 ? 2000 : 1900;
  if (!IsRealDate(date)) return std::nullopt;
  return date;
}

bool IsRealDate(const DateTime& date) { return date.month > 0 && date.day > 0 && Calendar(date).ok(); }

long DayNumber(const DateTime& date) { return std::chrono::sys_days(Calendar(date)).time_since_epoch().count(); }

DateTime FromDayNumber(long day) {
  const std::chrono::year_month_day date{std::chrono::sys_days(std::chrono::days(day))};
  return {static_cast<int>(date.year()), static_cast<int>(static_cast<unsigned>(date.month())),
          static_cast<int>(static_cast<unsigned>(date.day()))};
}

int DayOfWeek(const DateTime& date) {
  return static_cast<int>(std::chrono::weekday(std::chrono::sys_days(Calendar(date))).c_encoding());
}
