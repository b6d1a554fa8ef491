#include "outline/marks_above.h"

#include <algorithm>
#include <vector>

#include "base/language_facts.h"
#include "base/source_scanner.h"
#include "base/source_tokens.h"
#include "base/text.h"
#include "outline/text_scan.h"

bool IsMark(std::string_view line, int language) {
  line = Trim(line.substr(0, FindFirstComment(line, language)));
  if (line.starts_with("template")) return line.ends_with('>');
  if (line.starts_with("#[")) return line.ends_with(']') && IsPhpLanguage(language);
  if (line.starts_with('[')) return line.ends_with(']') && (IsCOrCppLanguage | IsCSharpLanguage)(language);
  if (!line.starts_with('@') || HasSigils(language)) return false;
  const size_t end = PosTopLevelSpace(line, language);
  return end == line.npos || IsMark(line.substr(end), language);
}

std::string TakeMarksAbove(std::string& text, int language) {
  std::string above;
  text = TrimLeft(text);
  for (size_t end; (end = text.find('\n')) != text.npos && IsMark(text.substr(0, end), language);) {
    above += text.substr(0, end + 1);
    text = TrimLeft(text.substr(end));
  }
  return above;
}

std::string TakeRemarksAbove(std::string& text, int language) {
  const std::vector<SourceToken> tokens = ScanSource(text, language);
  const auto code = std::ranges::find(tokens, false, &SourceToken::isComment);
  const size_t line = code == tokens.end() ? 0 : text.rfind('\n', code->begin) + 1;
  const std::string remarks = text.substr(0, line);
  text.erase(0, line);
  return remarks;
}

std::string_view NameOfMark(std::string_view mark) { return mark.substr(0, mark.find_first_of("(<]")); }

std::string WithMark(std::string_view above, std::string_view mark) {
  if (above.empty()) return std::string(mark) + "\n";
  std::vector<std::string> marks = Lines(TrimRight(above));
  auto same = std::ranges::find(marks, NameOfMark(mark), [](auto& each) { return NameOfMark(TrimLeft(each)); });
  if (same == marks.end()) --same;
  *same = mark;
  return Join(marks, "\n") + "\n";
}
