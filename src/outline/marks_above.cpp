#include "outline/marks_above.h"

#include <algorithm>
#include <vector>

#include "base/language_facts.h"
#include "base/same_source.h"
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

bool AreMarks(std::string lines, int language) {
  TakeMarksAbove(lines, language);
  return IsMark(lines, language);
}

std::vector<size_t> SaidAgain(const std::vector<std::string>& marks, std::string_view typed) {
  const auto nameOf = [](std::string_view each) { return Trim(each.substr(0, each.find_first_of("(<]"))); };
  std::vector<size_t> said;
  for (const std::string& mark : Lines(typed)) {
    size_t found = marks.size(), most = 0;
    for (size_t at = 0; at < marks.size(); ++at) {
      const auto alike = size_t(std::ranges::mismatch(Trim(mark), Trim(marks[at])).in1 - Trim(mark).begin());
      if (nameOf(marks[at]) != nameOf(mark) || std::ranges::count(said, at) || alike <= most) continue;
      found = at;
      most = alike;
    }
    if (found < marks.size()) said.push_back(found);
  }
  std::ranges::sort(said);
  return said;
}

std::string WithMarks(std::string_view above, std::string_view typed) {
  if (above.empty()) return std::string(typed) + "\n";
  std::vector<std::string> marks = Lines(TrimRight(above));
  const std::vector<size_t> said = SaidAgain(marks, typed);
  for (size_t i = said.size(); i-- > 1;) marks.erase(marks.begin() + ptrdiff_t(said[i]));
  const auto same = said.empty() ? marks.end() - 1 : marks.begin() + ptrdiff_t(said[0]);
  *same = std::string(typed);
  return Join(marks, "\n") + "\n";
}
