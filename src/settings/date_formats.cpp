#include "settings/date_formats.h"

#include "base/regex.h"
#include "base/text.h"
#include "settings/lists.h"

std::string DatePattern(std::string_view format) {
  static const Regex separators("([^yYmMdD]|ddd|DDD)+"), fields("[yYmMdD]+");
  // The name of a weekday separates fields; its letters must not be taken for one.
  return fields.ReplaceAll(separators.ReplaceAll(ReplaceAll(format, "\"", ""), "[^0-9]+"), "[0-9]+");
}

std::string TimePattern(std::string_view format) {
  static const Regex fields("[hnmsHNMS]+");
  std::string pattern;
  for (const char c : ReplaceAll(format, "\"", "")) {
    if (Contains("()[]|", {&c, 1})) pattern += '\\';
    pattern += c;
  }
  return fields.ReplaceAll(pattern, "[0-9]+");
}

std::string WeblogTimePattern() { return TimePattern(Lists.timeFormatOfWeblogs.Current()) + "$"; }
std::string MemoTimePattern() { return TimePattern(Lists.timeFormatToMemos.Current()); }
