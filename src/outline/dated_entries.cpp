#include "outline/dated_entries.h"

#include <algorithm>

#include "base/regex.h"
#include "base/text.h"
#include "base/text_fields.h"
#include "outline/node_kinds.h"
#include "outline/node_text.h"
#include "settings/lists.h"

namespace {

// Finds the names that the format of a dated entry gives: a number for each run of y, m and d, and what is no number
// between them.
class DatedNames {
 public:
  bool Holds(const Node* node) {
    const std::string format = Lists.dateFormatOfWeblogs.Current();
    if (format != format_) {
      pattern_ = Regex(DatePattern(format));
      dayField_ = GetDateFieldOrder(format);
      format_ = format;
    }
    return dayField_ > 0 && node->Parent() && pattern_.MatchesWhole(node->rec.name);
  }
  size_t DayField() const { return static_cast<size_t>(dayField_); }

 private:
  std::string format_;
  Regex pattern_{""};
  int dayField_ = 0;
};

}  // namespace

std::optional<DateNumber> FindDateNumber(const Node* node) {
  static DatedNames names;
  // Of dated nodes below each other every second one counts.
  int dated = 0;
  for (const Node* each = node; each && names.Holds(each); each = each->Parent()) ++dated;
  if (dated % 2 == 0) return std::nullopt;
  const std::string number(GetNthDigitRun(node->rec.name, names.DayField()));
  return DateNumber{number, number.size() == 1 ? "0" + number : number};
}

EntryTimeStamp GetNodeTextTimeStamp(Node* node) {
  if (Node* last = node->LastChild()) {
    while (last && !IsTextNode(last)) last = last->PrevSibling();
    if (!last) return {};
    node = last;
  }
  const std::string body = GetNodeBodyText(node);
  const std::string_view text = TrimRight(body);
  const RegexMatch match = Regex(WeblogTimePattern()).Find(text);
  if (!match) return {.missingIn = node};
  EntryTimeStamp stamp{std::string(match.In(text)), {}, nullptr};
  std::copy_if(stamp.text.begin(), stamp.text.end(), std::back_inserter(stamp.digits), IsDigit);
  return stamp;
}

std::string DatePattern(std::string_view format) {
  static const Regex separators("([^yYmMdD]|ddd|DDD)+"), fields("[yYmMdD]+");
  // The name of a weekday separates fields; its letters must not be taken for one.
  return fields.ReplaceAll(separators.ReplaceAll(ReplaceAll(format, "\"", ""), "[^0-9]+"), "[0-9]+");
}

std::string TimePattern(std::string_view format) {
  static const Regex fields("[hnmsHNMS]+"), half("[aA][mM]/[pP][mM]");
  std::string pattern;
  for (const char c : ReplaceAll(format, "\"", "")) {
    if (Contains("()[]|", {&c, 1})) pattern += '\\';
    pattern += c;
  }
  return fields.ReplaceAll(half.ReplaceAll(pattern, "[ap]."), "[0-9]+");
}

std::string WeblogTimePattern() { return TimePattern(Lists.timeFormatOfWeblogs.Current()) + "$"; }
std::string MemoTimePattern() { return TimePattern(Lists.timeFormatToMemos.Current()); }
