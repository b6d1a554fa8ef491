#include "base/text_fields.h"

#include <algorithm>
#include <climits>

#include "base/paths.h"
#include "base/text.h"
#include "base/url.h"

namespace {

constexpr size_t npos = std::string_view::npos;

// A mark and where the next line begins: at the mark or behind it.
struct BreakMark {
  std::string_view mark;
  bool behind;
  bool onlyLast = false;
};
constexpr BreakMark kBreakMarks[] = {
    {" ", false}, {"\t", false}, {",", true},  {"。", true},       {"、", true},
    {"，", true}, {"．", true},  {"」", true}, {"）", true, true}, {"「", false},
};

bool IsDigitAt(std::string_view text, size_t at) {
  const char32_t c = at < text.size() ? CharAt(text, at) : 0;
  return (c >= U'0' && c <= U'9') || (c >= U'０' && c <= U'９');
}

// "1,250.00"
bool IsInNumber(std::string_view text, size_t at, std::string_view mark) {
  return Contains(",，．", mark) && at > 0 && IsDigitAt(text, PreviousChar(text, at)) &&
         IsDigitAt(text, at + mark.size());
}

struct CaretMark {
  std::string_view pattern;
  size_t offset;
};
constexpr CaretMark kCaretMarks[] = {
    {"< ;", 2}, {"0.. ", 3}, {"= .", 2}, {"<>", 1}, {"\"\"", 1}, {"\".", 1}, {"\"#", 2}, {" //   ", 6},
};

// "3", "2週", "1月" in days.
std::optional<int> ParseDays(std::string_view text) {
  constexpr std::pair<std::string_view, int> kUnits[] = {{"週", 7}, {"月", 30}};
  for (const auto& [unit, days] : kUnits) {
    const TextPair pair = SplitAt(text, unit);
    if (!pair.found) continue;
    const auto number = ToNumber(Trim(pair.before));
    if (!number || *number > INT_MAX / days || *number < INT_MIN / days) return std::nullopt;
    return *number * days;
  }
  return ToNumber(Trim(text));
}

}  // namespace

static std::string_view GetDelimitedField(char delimiter, size_t index, std::string_view text) {
  for (; index > 0; --index) {
    const size_t at = text.find(delimiter);
    if (at == npos) return {};
    text.remove_prefix(at + 1);
  }
  return text.substr(0, text.find(delimiter));
}

std::string_view GetTabField(size_t index, std::string_view text) { return GetDelimitedField('\t', index, text); }

std::string DeleteTabField(size_t index, std::string_view text) {
  std::vector<std::string> fields = Split(text, "\t");
  if (index < fields.size()) fields.erase(fields.begin() + static_cast<std::ptrdiff_t>(index));
  return Join(fields, "\t");
}

std::string_view GetNthDigitRun(std::string_view text, size_t number) {
  for (size_t at = 0; number > 0; --number) {
    const auto start = std::find_if(text.begin() + at, text.end(), IsDigit);
    const auto end = std::find_if_not(start, text.end(), IsDigit);
    if (start == text.end()) return {};
    at = end - text.begin();
    if (number == 1) return text.substr(start - text.begin(), end - start);
  }
  return {};
}

std::string GetWordInitials(std::string_view text, std::string_view between) {
  std::string initials(text.substr(0, CharLength(text, 0)));
  for (size_t at; (at = text.find(' ')) != npos && at + 1 < text.size();) {
    text.remove_prefix(at + 1);
    initials.append(between).append(text.substr(0, CharLength(text, 0)));
  }
  return initials;
}

std::string Quoted(std::string_view text) { return std::string("\"").append(text).append("\""); }

std::string_view StripQuotes(std::string_view text) {
  const bool quoted = text.size() > 2 && text.front() == text.back() && (text.front() == '"' || text.front() == '\'');
  return quoted ? text.substr(1, text.size() - 2) : text;
}

std::string_view GetValueAfterEquals(std::string_view line) {
  const TextPair pair = SplitAt(line, "=");
  const std::string_view value = TrimLeft(pair.found ? pair.after : line);
  const bool quoted = value.size() >= 2 && Contains("\"'", value.substr(0, 1)) && value.ends_with(value[0]);
  return quoted ? value.substr(1, value.size() - 2) : value;
}

std::string_view TrimBlankLines(std::string_view text) {
  text = TrimRight(text);
  const std::string_view words = TrimLeft(text);
  const size_t start = text.size() - words.size();
  const size_t line = start == 0 ? 0 : text.rfind('\n', start - 1) + 1;
  return Contains(words, "\n") ? text.substr(line) : words;
}

std::string_view TrimLeadingBlanks(std::string_view text) {
  for (;;) {
    if (text.starts_with(' ') || text.starts_with('\t')) {
      text.remove_prefix(1);
    } else if (text.starts_with(kWideBlank)) {
      text.remove_prefix(kWideBlank.size());
    } else {
      return text;
    }
  }
}

std::string_view StripUrlFragment(std::string_view url) {
  const bool isFileName = !IsUrl(url) && Contains(url, ".htm");
  return url.substr(0, isFileName ? PlaceInPage(url) : url.find('#'));
}

std::string_view StripTrailingStar(std::string_view text) {
  return EndsWithFirst(text, " *") ? text.substr(0, text.size() - 2) : text;
}

std::string ExpandTabs(std::string_view text) {
  std::string result;
  size_t column = 0;
  for (size_t at = 0; at < text.size();) {
    const size_t end = std::min(text.find_first_of("\t\n", at), text.size());
    result.append(text.substr(at, end - at));
    column += TextWidth(text.substr(at, end - at));
    if (end < text.size()) {
      const size_t blanks = text[end] == '\t' ? 8 - column % 8 : 0;
      result.append(blanks, ' ');
      column += blanks;
      if (text[end] == '\n') {
        result += '\n';
        column = 0;
      }
    }
    at = end + 1;
  }
  return result;
}

size_t FindLastBreakPos(std::string_view text, size_t length) {
  const std::string_view head = text.substr(0, length);
  size_t last = npos;
  for (const BreakMark& each : kBreakMarks) {
    size_t at = head.rfind(each.mark);
    while (at != npos && IsInNumber(text, at, each.mark)) at = head.substr(0, at).rfind(each.mark);
    if (at == npos) continue;
    const size_t next = each.behind ? at + each.mark.size() : at;
    if (last == npos || next > last) last = next;
  }
  return last;
}

size_t FindFirstBreakPos(std::string_view text, size_t from) {
  for (size_t at = from; at < text.size(); at += CharLength(text, at)) {
    for (const BreakMark& each : kBreakMarks) {
      if (each.onlyLast || !text.substr(at).starts_with(each.mark) || IsInNumber(text, at, each.mark)) continue;
      return each.behind ? at + each.mark.size() : at;
    }
  }
  return npos;
}

size_t GetTemplateCaretPos(std::string_view title) {
  if (title.starts_with('.') || title.starts_with('[')) return 0;
  for (const CaretMark& mark : kCaretMarks) {
    const size_t at = title.find(mark.pattern);
    if (at != npos) return at + mark.offset;
  }
  return title.size();
}

int GetDateFieldOrder(std::string_view dateFormat) {
  const std::string format = LowerCase(dateFormat);
  const size_t day = format.find('d'), month = format.find('m'), year = format.find('y');
  if (day == npos) return 0;
  return 1 + (year < day) + (month < day);
}

TaskDuration ParseTaskDuration(std::string_view line) {
  TaskDuration task;
  line = line.substr(0, line.find('#'));
  if (const TextPair pair = SplitAt(line, "("); pair.found) {
    task.name = Trim(pair.before);
    line = SplitAt(pair.after, ")").before;
  }
  const TextPair pair = SplitAt(line, "-");
  if (pair.found) {
    const auto offset = ParseDays(pair.after);
    if (!offset) return task;
    task.offset = *offset;
  }
  task.days = ParseDays(pair.before).value_or(-1);
  return task;
}
