#include "outline/schedule.h"

#include "base/regex.h"
#include "base/text_fields.h"
#include "settings/date_formats.h"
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
