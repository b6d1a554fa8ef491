#include "outline/schedule.h"

#include "base/regex.h"
#include "base/text.h"
#include "base/text_fields.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "platform/clock.h"
#include "platform/messages.h"
#include "settings/date_formats.h"
#include "settings/lists.h"

namespace {

std::optional<DateTime> ReadPlanDate(std::string_view text) {
  std::optional<DateTime> date = ParseDate(text, "yy/mm/dd");
  const std::optional<int> year = ToNumber(SplitAt(text, "/").before);
  if (date && year && *year < 100) date->year = 2000 + *year;
  return date;
}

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

std::optional<Plan> FindPlan(const Node* node) {
  if (!KindTest{Kinds(nkIn, nkOut)}(node) || node->rec.name != "_plan") return std::nullopt;
  Plan plan;
  const std::string head = GetNodeHeadText(node);
  if (head.empty()) {
    const DateTime now = Now();
    plan.begin = {now.year, now.month, now.day};
    plan.end = plan.begin;
  } else {
    const TextPair dates = SplitAt(head, "#");
    const std::optional<DateTime> begin = ReadPlanDate(Trim(dates.before));
    if (!begin) return std::nullopt;
    plan.begin = *begin;
    plan.end = ReadPlanDate(Trim(dates.after));
  }
  const bool finish = IsOutNode(node);
  if (const Node* task = finish ? PrevSiblingWhere(node->PrevSibling(), IsTrunkNode)
                                : NextSiblingWhere(node->NextSibling(), IsTrunkNode)) {
    plan.label = task->rec.name + (finish ? Say(" - 終了日", " - Finish Date") : Say(" - 開始日", " - Begin Date"));
  }
  return plan;
}

std::optional<DateNumber> FindDateNumber(const Node* node) {
  static DatedNames names;
  // Of dated nodes below each other every second one counts.
  int dated = 0;
  for (const Node* each = node; each && names.Holds(each); each = each->Parent()) ++dated;
  if (dated % 2 == 0) return std::nullopt;
  const std::string number(GetNthDigitRun(node->rec.name, names.DayField()));
  return DateNumber{number, number.size() == 1 ? "0" + number : number};
}
