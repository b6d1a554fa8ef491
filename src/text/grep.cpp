#include "text/grep.h"

#include <algorithm>

#include "base/paths.h"
#include "base/text.h"
#include "outline/file_text.h"

namespace {

size_t BlanksBefore(std::string_view line) { return std::min(line.find_first_not_of(" \t"), line.size()); }

// A page or program may be a single line of a million characters.
std::string Shortened(std::string_view line) {
  constexpr size_t kLongest = 2000;
  const std::string_view start = CutToWidth(line, kLongest);
  return std::string(start) + (start.size() < line.size() ? "..." : "");
}

// The five lines around a hit, moved to the left as far as the first of them that is there allows.
std::string RecordOf(const std::vector<std::string_view>& around) {
  std::vector<std::string> lines;
  if (!around[2].empty()) lines.push_back(Shortened(around[2]));
  lines.emplace_back("-----");
  for (const std::string_view line : around) lines.push_back(Shortened(line));
  const std::string indent = lines.front().substr(0, BlanksBefore(lines.front()));
  for (std::string& line : lines) {
    if (!indent.empty() && line.starts_with(indent)) line.erase(0, indent.size());
  }
  return Join(lines, "\n");
}

constexpr int kAround = 2;  // lines that a record shows before and behind its own

size_t StartOfLinesBefore(std::string_view text, size_t end) {
  for (int count = kAround; count > 0 && end > 0; --count) end = end < 2 ? 0 : text.rfind('\n', end - 2) + 1;
  return end;
}

size_t BreaksBefore(std::string_view text, size_t end) {
  return static_cast<size_t>(std::ranges::count(text.substr(0, end), '\n'));
}

}  // namespace

std::vector<GrepHit> GrepText(std::string_view text, const Regex& pattern, size_t limit) {
  std::vector<GrepHit> hits;
  // The pattern sees the whole text: that is much faster than line by line. A match that leaves its line is no hit on
  // it, but may hide one.
  size_t lineNumber = 1, counted = 0;
  for (size_t at = 0; at < text.size() && hits.size() < limit;) {
    const RegexMatch match = pattern.Find(text, at);
    if (!match) break;
    const size_t start = match.start == 0 ? 0 : text.rfind('\n', match.start - 1) + 1;
    const size_t end = std::min(text.find('\n', match.start), text.size());
    const std::string_view line = text.substr(start, end - start);
    at = end + 1;
    if (start >= text.size() || (match.End() > end && !pattern.Matches(line))) continue;
    lineNumber += static_cast<size_t>(
        std::count(text.begin() + static_cast<long>(counted), text.begin() + static_cast<long>(start), '\n'));
    counted = start;

    std::vector<std::string_view> around(5);
    around[2] = line;
    for (size_t i = 2, before = start; i-- > 0 && before > 0;) {
      const size_t previous = before < 2 ? 0 : text.rfind('\n', before - 2) + 1;
      around[i] = text.substr(previous, before - 1 - previous);
      before = previous;
    }
    for (size_t i = 3, next = end + 1; i < 5 && next < text.size(); ++i) {
      const size_t last = std::min(text.find('\n', next), text.size());
      around[i] = text.substr(next, last - next);
      next = last + 1;
    }
    hits.push_back({lineNumber, RecordOf(around)});
  }
  return hits;
}

std::vector<GrepHit> GrepPieces(const std::function<std::string()>& next, const Regex& pattern, size_t limit,
                                const std::string& file) {
  constexpr size_t kHead = 64 << 10, kLongestLine = 64 << 20;
  constexpr std::string_view kMark = "\xEF\xBB\xBF";
  std::vector<GrepHit> hits;
  std::string bytes;          // that end in the middle of a line
  std::string text;           // what is to be searched, behind the lines before it
  size_t from = 0, line = 0;  // where that begins, and how many lines the file has before the text
  bool isWide = false;
  std::string mark;  // of UTF-8: what its first piece begins with is true of all
  for (bool isFirst = true, isLast = false; !isLast && hits.size() < limit; isFirst = false) {
    const std::string piece = next();
    isLast = piece.empty();
    if (isFirst) {
      isWide = piece.starts_with("\xFF\xFE") || piece.starts_with("\xFE\xFF");
      if (!isWide && std::string_view(piece).substr(0, kHead).find('\0') != piece.npos) return hits;
    }
    bytes += piece;
    const size_t whole = isLast ? bytes.size() : isWide ? 0 : bytes.rfind('\n') + 1;
    if (whole == 0 && bytes.size() > kLongestLine) return hits;
    text += TextOfFile(file, mark + bytes.substr(0, whole));
    if (whole > 0 && mark.empty() && bytes.starts_with(kMark)) mark = kMark;
    bytes.erase(0, whole);

    const size_t end = isLast ? text.size() : StartOfLinesBefore(text, text.size());
    if (end <= from) continue;
    const size_t first = BreaksBefore(text, from), last = isLast ? text.npos : BreaksBefore(text, end);
    for (GrepHit& hit : GrepText(text, pattern, limit + kAround)) {
      if (hit.line <= first || hit.line > last || hits.size() == limit) continue;
      hits.push_back({line + hit.line, std::move(hit.record)});
    }
    const size_t shown = StartOfLinesBefore(text, end);
    line += BreaksBefore(text, shown);
    text.erase(0, shown);
    from = end - shown;
  }
  return hits;
}

bool IsGreppable(std::string_view fileName) {
  static const Regex others(
      "^\\.(~|bk|au|avi|bak|bce|bmp|cda|class|qzp|dcu|ddp|dll|doc|exe|gif|jpeg|jpg|lzh|m1v|mid|midi|mov|mp3|mpeg|mpg|"
      "png|ppt|prf|ra|ram|res|rm|rmi|snd|wav|wm|wma|wmv|wrz|xla|zip)$",
      Case::Ignore);
  return !others.Matches(ExtensionOf(fileName));
}

bool IsGreppableLink(std::string_view target) {
  static const Regex others("^\\.(au|avi|bmp|qzp|dll|doc|exe|gif|jpg|lzh|mov|png|ppt|wav|xls|zip)$", Case::Ignore);
  return !others.Matches(ExtensionOf(target));
}
