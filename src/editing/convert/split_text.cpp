#include "editing/convert/split_text.h"

#include <algorithm>

#include "base/text.h"
#include "base/text_fields.h"

std::vector<Paragraph> SplitAtBlankLines(std::string_view text, bool keepsIndented) {
  const size_t lastBreak = text.rfind('\n');
  if (lastBreak == std::string_view::npos) return {};
  const size_t lastLine = lastBreak == 0 ? 0 : text.rfind('\n', lastBreak - 1) + 1;

  std::vector<Paragraph> paragraphs;
  size_t start = 0;
  int first = 1, line = 1;
  bool mayEnd = !keepsIndented;
  for (size_t at = 0; at < lastLine; ++line) {
    const size_t next = text.find('\n', at) + 1;
    const std::string_view content = text.substr(at, next - at);
    const bool blank = Trim(content).empty();
    if (blank && mayEnd) {
      paragraphs.push_back({std::string(text.substr(start, next - start)), first, line - 1});
      start = next;
      first = line + 1;
    }
    if (keepsIndented) mayEnd = !blank && content[0] != ' ' && content[0] != '\t';
    at = next;
  }
  const bool goesOn = lastBreak + 1 < text.size();
  paragraphs.push_back({std::string(text.substr(start)), first, line + goesOn});
  return paragraphs;
}

std::vector<std::string> SplitBeforeUnindented(std::string_view text) {
  std::vector<std::string> blocks;
  size_t start = 0;
  for (size_t at = text.find("\n\n"); at != std::string_view::npos; at = text.find("\n\n", at)) {
    at += 2;
    if (at == text.size() || Contains(" \t\n", text.substr(at, 1))) continue;
    blocks.emplace_back(text.substr(start, at - start));
    start = at;
  }
  if (start < text.size()) blocks.emplace_back(text.substr(start));
  return blocks;
}

std::vector<MarkedSection> SplitAtHeaderChars(std::string_view text, std::string_view headerChars) {
  std::vector<MarkedSection> sections(1);
  for (const std::string& line : Lines(text)) {
    const size_t at = std::min(line.find_first_not_of(" \t"), line.size());
    const std::string mark = line.substr(at, CharLength(line, at));
    if (!mark.empty() && Contains(headerChars, mark)) {
      sections.push_back({mark, line.substr(at)});
    } else {
      std::string& section = sections.back().text;
      section.append(section.empty() ? "" : "\n").append(line);
    }
  }
  for (MarkedSection& section : sections) section.text = TrimRight(section.text);
  if (sections.front().text.empty()) sections.erase(sections.begin());
  return sections;
}

std::string WithoutCommonIndent(std::string_view text) {
  std::vector<std::string> lines = Split(text, "\n");
  size_t least = std::string::npos;
  for (std::string& line : lines) {
    line = ExpandTabs(line);
    const size_t indent = line.size() - TrimLeadingBlanks(line).size();
    if (!line.empty()) least = std::min(least, TextWidth(std::string_view(line).substr(0, indent)));
  }
  for (std::string& line : lines) {
    if (!line.empty()) line.erase(0, CutToWidth(line, least).size());
  }
  return Join(lines, "\n");
}
