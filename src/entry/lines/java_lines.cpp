// What Java adds to the lines of a source in braces: notes above a declaration, cases with an arrow.
#include "entry/lines/brace_reader.h"
#include "entry/lines/readers.h"

namespace {

class JavaReader : public BraceReader {
  using BraceReader::BraceReader;

  // "case ROAD -> { go(); }"
  bool EndsWithBody(size_t first, size_t brace) const override {
    return (HasWord(" case default ", Text(first)) && Text(Before(partner_[brace])) == "->") ||
           BraceReader::EndsWithBody(first, brace);
  }
  // "@Override", "@One @Two(a = 1)"
  bool EndsWithLine(const Line& line, size_t at, size_t next) const override {
    if (isTyped_ && Text(line.first) == "import") return true;  // "import java.util.*"
    if (Text(line.first) != "@") return BraceReader::EndsWithLine(line, at, next);
    for (size_t note = line.first, end = 0; note < at && Text(note) == "@"; note = Next(end)) {
      end = Next(note);
      while (Text(Next(end)) == ".") end = Next(Next(end));
      if (Text(Next(end)) == "(" && partner_[Next(end)] != npos) end = partner_[Next(end)];
      if (end == at) return true;
    }
    return false;
  }
};

}  // namespace

const LineSplitter SplitJava = SplitBy<JavaReader>;
