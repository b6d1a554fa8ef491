#include "base/dates.h"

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
  constexpr const char* kDays[] = {"Sun", "Mon", "Tue", "Wed", "Thu", "Fri", "Sat"};
  constexpr const char* kJapaneseDays[] = {"日", "月", "火", "水", "木", "金", "土"};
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
    size_t length = 1;
    while (i + length < format.size() && LowerCase(format.substr(i + length, 1))[0] == c) ++length;
    const size_t digits = std::min<size_t>(length, 2);
    const int* field = FieldOf(time, c, afterHour);
    if (c == 'y')
      result += length > 2 ? Number(time.year, 4) : Number(time.year % 100, 2);
    else if (c == 'd' && length == 3)
      result += (japanese ? kJapaneseDays : kDays)[DayOfWeek(time)];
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
