// List marks, tags and quotation blocks at whole lines.
#include <algorithm>

#include "base/regex.h"
#include "base/text.h"
#include "settings/command.h"
#include "text/panel_edit.h"

namespace {

const std::string kNumbers =
    "①|②|③|④|⑤|⑥|⑦|⑧|⑨|⑩|⑪|⑫|⑬|⑭|⑮|⑯|⑰|⑱|⑲|[0-9]|\\.|\\(|\\)|（|）|"
    "０|１|２|３|４|５|６|７|８|９|．";

struct MarkRow {
  const char* adds;
  const char* deletes;
  std::string_view mark;
};
constexpr MarkRow kMarks[] = {
    {"-", "no-", "- "},
    {"--", "no--", "-- "},
    {"---", "no---", "--- "},
    {"+", "no+", "+ "},
};

struct BlockRow {
  std::string_view variant;
  std::string_view open, close;
};
constexpr BlockRow kBlocks[] = {
    {"comment", "<!--", "-->"},
    {"quotation", "<div class=\"ref\">", "</div>"},
    {"preformatted", "<pre>", "</pre>"},
};

bool IsQuotation(std::string_view line, std::string_view BlockRow::*tag) {
  return line == kBlocks[1].*tag || line == kBlocks[2].*tag;
}

// A list that had marks gets others; lines without one belong to the item above them.
void AddMarks(std::vector<std::string>& lines, std::string_view mark) {
  static const Regex anyMark("^(\\+ |\\- |\\+|\\-|・|[a-z]\\.|" + kNumbers + ")+( |　|\t)*");
  constexpr std::string_view kDot = "・";
  const bool isDotted = lines.front().starts_with(kDot);
  const bool isList = anyMark.Matches(lines.front());
  for (size_t i = 0; i < lines.size(); ++i) {
    std::string& line = lines[i];
    const RegexMatch old = anyMark.Find(line);
    const size_t length = i > 0 && isDotted ? (line.starts_with(kDot) ? kDot.size() : 0) : old ? old.length : 0;
    if (i > 0 && isList && length == 0) continue;
    line.replace(0, i == 0 || isList ? length : 0, mark);
  }
}

void DeleteItemNumber(std::string& line) {
  static const Regex number("^(\\+ |\\- |[a-z]\\.|" + kNumbers + ")+[ ]*");
  static const Regex indented("^\t+([a-z]\\.|" + kNumbers + ")+[ ]*");
  if (const RegexMatch match = indented.Find(line)) {
    const size_t tabs = line.find_first_not_of('\t');
    line.erase(tabs, match.length - tabs);
  } else if (const RegexMatch start = number.Find(line)) {
    line.erase(0, start.length);
  }
}

using LineChange = void (*)(std::string& line);
struct LineRow {
  std::string_view variant;
  LineChange change;
};
constexpr LineRow kLines[] = {
    {"break", [](std::string& line) { line += "<br/>"; }},
    {"no-break",
     [](std::string& line) {
       if (line.ends_with("<br/>")) line.resize(line.size() - 5);
     }},
    {"no-tags",
     [](std::string& line) {
       static const Regex tag("<[^>]+>");
       line = tag.ReplaceAll(line, "");
     }},
    {"no-number", DeleteItemNumber},
};

// Turns a quotation of one kind into the other. The caret keeps its place behind it.
void ChangeQuotation(PanelText& panel, LineRange range, std::vector<std::string> lines, const BlockRow& block) {
  const size_t end = panel.End(), before = lines.front().size();
  const bool isClosed = IsQuotation(lines.back(), &BlockRow::close);
  lines.front() = block.open;
  if (isClosed) lines.back() = block.close;
  if (!isClosed) lines.emplace_back(block.close);
  ReplaceLines(panel, range, lines);
  if (isClosed) panel.PlaceCaret(std::min(end + block.open.size() - before, panel.text.size()));
}

void InsertBlock(PanelText& panel, const BlockRow& block) {
  const LineRange range = SelectedLines(panel);
  std::vector<std::string> lines = LinesOf(panel, range);
  if (panel.length > 0) {
    if (&block != &kBlocks[0] && IsQuotation(lines.front(), &BlockRow::open)) {
      return ChangeQuotation(panel, range, std::move(lines), block);
    }
    lines.emplace(lines.begin(), block.open);
    lines.emplace_back(block.close);
    ReplaceLines(panel, range, lines);
    return panel.PlaceCaret(std::min(panel.start + 1, panel.text.size()));
  }
  const bool isEmpty = range.Length() == 0;
  const std::string inserted = std::string(block.open).append("\n\n").append(block.close).append(isEmpty ? "" : "\n");
  panel.Replace(range.start, 0, inserted);
  panel.PlaceCaret(range.start + block.open.size() + 1);
}

void DeleteComment(PanelText& panel) {
  const LineRange range = SelectedLines(panel);
  std::vector<std::string> lines = LinesOf(panel, range);
  if (lines.front() != "<!--") return;
  const bool goes = lines.size() > 1 && lines.back() == "-->";
  lines.erase(lines.begin());
  if (goes) lines.pop_back();
  const size_t end = std::min(range.end + lines.empty(), panel.text.size());
  panel.Replace(range.start, end - range.start, Join(lines, "\n"));
}

bool AddLineMarks(PanelText& panel, Command& command) {
  if (const BlockRow* block = RowOf(kBlocks, command)) {
    InsertBlock(panel, *block);
    return true;
  }
  if (command.variant == "no-comment") {
    DeleteComment(panel);
    return true;
  }
  const LineRange range = SelectedLines(panel);
  std::vector<std::string> lines = LinesOf(panel, range);
  if (const LineRow* row = RowOf(kLines, command)) std::ranges::for_each(lines, row->change);
  for (const MarkRow& row : kMarks) {
    if (command.variant == row.adds) AddMarks(lines, row.mark);
    if (command.variant != row.deletes) continue;
    for (std::string& line : lines) {
      if (line.starts_with(row.mark)) line.erase(0, row.mark.size());
    }
  }
  ReplaceLines(panel, range, lines);
  return true;
}
const CommandEntry addLineMarks{"AddLineMarks", Edits<AddLineMarks>};

}  // namespace
