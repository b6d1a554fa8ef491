#include "text/print_text.h"

#include <algorithm>
#include <utility>

#include "base/text.h"
#include "base/text_fields.h"
#include "platform/memo.h"
#include "settings/command.h"
#include "settings/panels.h"
#include "settings/settings.h"

namespace {

// As much as fits, and at least a character. Of a line of megabytes only so much is measured as may fit.
size_t FittingLength(std::string_view line, const PrintArea& area, int width) {
  const auto isFitting = [&](size_t length) { return area.textWidth(line.substr(0, length)) <= width; };
  const auto isWithinChar = [&](size_t at) { return at < line.size() && (line[at] & 0xC0) == 0x80; };
  size_t fits = CharLength(line, 0), tooLong = fits;
  while (isFitting(tooLong)) {
    if (tooLong == line.size()) return tooLong;
    fits = tooLong;
    tooLong = std::min(2 * fits, line.size());
    while (isWithinChar(tooLong)) ++tooLong;
  }
  while (true) {
    size_t middle = (fits + tooLong) / 2;
    while (middle > fits && isWithinChar(middle)) --middle;
    if (middle <= fits) middle = fits + CharLength(line, fits);
    if (middle >= tooLong) return fits;
    (isFitting(middle) ? fits : tooLong) = middle;
  }
}

bool IsInWord(std::string_view line, size_t at) {
  constexpr char32_t kFirstWithoutBlanks = 0x2E80;  // Chinese and Japanese, which go on anywhere
  return line[at] != ' ' && CharAt(line, at) < kFirstWithoutBlanks;
}

// Between words where one would be cut, and never before a mark that ends something.
size_t BreakBefore(std::string_view line, size_t fits) {
  if (fits >= line.size()) return line.size();
  if (line[fits] == ' ') return fits + 1;
  size_t word = fits, end = fits;
  while (word > 0 && IsInWord(line, fits) && IsInWord(line, PreviousChar(line, word))) word = PreviousChar(line, word);
  while (end - word <= fits && end < line.size() && IsInWord(line, end)) end += CharLength(line, end);
  const bool hasRoom = word > fits / 2 || end - word <= fits;  // else it is cut in the next line, too
  if (word < fits && hasRoom && line.find_first_not_of(' ') < word) return word;
  const std::string_view next = line.substr(fits, CharLength(line, fits));
  const size_t previous = PreviousChar(line, fits);
  return next.size() > 1 && previous > 0 && Contains("、。，．）」』】〕！？ー", next) ? previous : fits;
}

// What stands in so many columns, of which a Japanese character takes two, and at least one character.
size_t BytesOf(std::string_view line, size_t columns) {
  size_t at = 0;
  for (size_t width = 0; at < line.size();) {
    const std::string_view next = line.substr(at, CharLength(line, at));
    width += TextWidth(next);
    if (width > columns && at > 0) break;
    at += next.size();
  }
  return at;
}

// Chords and the words of a song: a line that is mostly blank above one that isn't.
bool StandsAbove(std::string_view line, std::string_view next) {
  const auto isSparse = [](std::string_view text) { return std::ranges::count(text, ' ') * 2 >= std::ssize(text); };
  return !Trim(line).empty() && isSparse(line) && !isSparse(next);
}

// So many columns of both stand above each other in one line; npos: all.
size_t CommonLength(std::string_view above, std::string_view words, const PrintArea& area, int width) {
  const auto fitting = [&](std::string_view line) {
    const size_t length = BreakBefore(line, FittingLength(line, area, width));
    return length < line.size() ? TextWidth(line.substr(0, length)) : std::string_view::npos;
  };
  const auto mayEnd = [](std::string_view line, size_t columns) {
    const size_t at = BytesOf(line, columns);
    if (at >= line.size()) return true;
    const bool isBetweenWords = line[at - 1] == ' ' || (!IsInWord(line, at) && BreakBefore(line, at) == at);
    return isBetweenWords && TextWidth(line.substr(0, at)) == columns;
  };
  const size_t most = std::min(fitting(above), fitting(words));
  if (most == std::string_view::npos) return most;
  size_t columns = most;
  while (columns > most / 2 && !(mayEnd(above, columns) && mayEnd(words, columns))) --columns;
  return columns > most / 2 ? columns : most;
}

std::vector<PrintedLine> BreakLines(std::string_view text, const PrintSettings& settings, const PrintArea& area) {
  const std::vector<std::string> lines = Lines(text);
  const size_t count = lines.size();
  size_t first = 0, last = count;
  if (settings.limitsLines) {
    first = static_cast<size_t>(std::max(settings.startLine, 1)) - 1;
    if (settings.lastLine > 0) last = std::min(count, static_cast<size_t>(settings.lastLine));
  }
  const int number = std::max(settings.firstLineNumber, 1);
  const size_t digits = std::to_string(number + static_cast<int>(count)).size();
  const int width = area.columnWidth - (settings.lineNumbers ? area.textWidth(Repeat("0", digits) + "  ") : 0);
  const auto numberOf = [&](size_t line) {
    std::string shown = settings.lineNumbers ? std::to_string(number + static_cast<int>(line)) : "";
    if (!shown.empty()) shown.insert(0, digits - std::min(digits, shown.size()), ' ');
    return shown;
  };
  std::vector<PrintedLine> printed;
  const auto print = [&](std::string& shown, std::string_view& rest, size_t length) {
    printed.push_back({std::exchange(shown, {}), std::string(rest.substr(0, length))});
    rest.remove_prefix(length);
  };
  for (size_t i = first; i < last; ++i) {
    std::string shown = numberOf(i);
    const std::string line = ExpandTabs(lines[i]), next = i + 1 < last ? ExpandTabs(lines[i + 1]) : "";
    std::string_view rest = line, words = next;
    if (StandsAbove(line, next)) {
      std::string shownNext = numberOf(++i);
      while (!words.empty()) {
        const size_t columns = CommonLength(rest, words, area, width), length = BytesOf(rest, columns);
        Trim(rest.substr(0, length)).empty() ? rest.remove_prefix(length) : print(shown, rest, length);
        print(shownNext, words, BytesOf(words, columns));
      }
      if (rest.empty()) continue;
    }
    do {
      print(shown, rest, BreakBefore(rest, FittingLength(rest, area, width)));
    } while (!rest.empty());
  }
  return printed;
}

// What the settings file keeps of a printout, value by value.
template <class Copy>
void WithEach(SettingValues& stored, PrintSettings& print, Copy copy) {
  copy(stored.printFontName, print.fontName);
  copy(stored.printHeader, print.header);
  copy(stored.printFooter, print.footer);
  copy(stored.printHeaderAlign, print.headerAlign);
  copy(stored.printFooterAlign, print.footerAlign);
  copy(stored.printLineNumber, print.lineNumbers);
  copy(stored.printLineRangeOption, print.limitsLines);
  copy(stored.printRangeOption, print.limitsPages);
  copy(stored.printPageOption, print.sides);
  copy(stored.printColumnCount, print.columns);
  copy(stored.printColumnSpace, print.columnSpace);
  copy(stored.printFirstLineNumber, print.firstLineNumber);
  copy(stored.printFirstPageNumber, print.firstPageNumber);
  copy(stored.printFontSize, print.fontSize);
  copy(stored.printLastLine, print.lastLine);
  copy(stored.printLastPage, print.lastPage);
  copy(stored.printMarginBottom, print.marginBottom);
  copy(stored.printMarginLeft, print.marginLeft);
  copy(stored.printMarginRight, print.marginRight);
  copy(stored.printMarginTop, print.marginTop);
  copy(stored.printMarginLine, print.marginLine);
  copy(stored.printStartLine, print.startLine);
  copy(stored.printStartPage, print.startPage);
}

PrintSettings StoredSettings() {
  PrintSettings settings;
  WithEach(Settings, settings, [](const auto& stored, auto& print) { print = std::decay_t<decltype(print)>(stored); });
  return settings;
}

void Store(PrintSettings& settings) {
  WithEach(Settings, settings, [](auto& stored, const auto& print) { stored = std::decay_t<decltype(stored)>(print); });
}

void PrintActiveText(Command&) {
  const TabPage* slot = ActiveTextPage();
  if (!slot) return;
  const std::string text = slot->memo->Text();
  PrintSettings settings = StoredSettings();
  const auto makePages = [&](const PrintSettings& chosen, const PrintArea& area) {
    return MakePages(text, chosen, area);
  };
  if (PrintPages(settings, makePages)) Store(settings);
}
const CommandEntry printActiveText{"PrintActiveText", PrintActiveText};

}  // namespace

std::vector<PrintedPage> MakePages(std::string_view text, const PrintSettings& settings, const PrintArea& area) {
  std::vector<PrintedPage> pages;
  const size_t perColumn = std::max<size_t>(area.linesPerColumn, 1);
  const size_t columns = static_cast<size_t>(std::max(settings.columns, 1));
  const std::vector<PrintedLine> lines = BreakLines(text, settings, area);
  for (size_t at = 0, number = 1; at < lines.size(); ++number) {
    PrintedPage page;
    for (size_t column = 0; column < columns && at < lines.size(); ++column) {
      const size_t end = std::min(at + perColumn, lines.size());
      page.columns.emplace_back(lines.begin() + static_cast<long>(at), lines.begin() + static_cast<long>(end));
      at = end;
    }
    const int shown = static_cast<int>(number);
    const bool inRange = !settings.limitsPages ||
                         (shown >= settings.startPage && (settings.lastPage == 0 || shown <= settings.lastPage));
    const bool onSide = settings.sides != (number % 2 == 1 ? PrintSides::Even : PrintSides::Odd);
    if (inRange && onSide) pages.push_back(std::move(page));
  }
  return pages;
}
