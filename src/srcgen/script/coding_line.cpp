#include "srcgen/script/coding_line.h"

#include "base/encoding.h"
#include "base/regex.h"
#include "base/text.h"

namespace {

// A sentence about some "encoding: none" is no such line.
bool NamesCoding(std::string_view line) {
  static const Regex kForm(
      "#[ \t]*(-[*]-.*coding[:=].*-[*]-|(en)?coding[:=][ \t]*[-_.A-Za-z0-9]+|vim?:.*fileencoding=.*)[ \t]*");
  std::string bytes;
  return Contains(line, "coding") && kForm.MatchesWhole(line) &&
         EncodeAs("a", std::string(DeclaredCharset(line)), bytes);
}

// What stood in the lines before it stands one further down.
void Renumber(Tree& tree, int from, int to) {
  for (Node* node = tree.Root()->FirstChild(); node && node->rec.srcFirstLine <= from; node = node->Next()) {
    int &first = node->rec.srcFirstLine, &last = node->rec.srcLastLine;
    if (first == from && last == from) {
      first = last = to;
      continue;
    }
    first += first >= to && first < from;
    last += last >= to && last < from;
  }
}

}  // namespace

void MoveCodingLineUp(GenerationRun& run) {
  const std::string& text = run.out.Text();
  const size_t top = text.starts_with("#!") ? text.find('\n') + 1 : 0;
  const int wanted = top == 0 ? 1 : 2;
  int number = wanted;
  for (size_t at = top; at < text.size() && (text[at] == '#' || text[at] == '\n'); ++number) {
    const size_t end = text.find('\n', at) + 1;
    const std::string line = text.substr(at, end - at);
    if (NamesCoding(TrimRight(line))) {
      if (at == top) return;
      run.out.Rewrite(top, line + text.substr(top, at - top) + text.substr(end));
      return Renumber(run.document.tree, number, wanted);
    }
    at = end;
  }
}
