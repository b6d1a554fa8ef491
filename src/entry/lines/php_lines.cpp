// What PHP adds to the lines of a source in braces: notes above a declaration.
#include "base/block_words.h"
#include "entry/lines/brace_reader.h"
#include "entry/lines/readers.h"

namespace {

class PhpReader : public BraceReader {
 public:
  using BraceReader::BraceReader;

 private:
  // "use Named { name as title; }" in a class, but "use A\{B, C}"
  bool DeclaresBody(size_t first, size_t brace) const override {
    const bool takesMembers = Text(first) == "use" && Text(Before(brace)) != "\\";
    return takesMembers || BraceReader::DeclaresBody(first, brace);
  }
  bool EndsWithLine(const Line& line, size_t at, size_t next) const override {
    if (Text(line.first) == "#") return Text(at) == "]";  // "#[Test]"
    return EndsOpenHead(line.first, at) || BraceReader::EndsWithLine(line, at, next);
  }
  // "if ($a):" and "else:", up to the "endif".
  bool EndsOpenHead(size_t first, size_t colon) const {
    const size_t open = Next(first);
    return Text(colon) == ":" && IsBlockWord(Text(first), language_) &&
           (colon == open || partner_[Before(colon)] == open);
  }
};

}  // namespace

std::vector<SourceLine> SplitPhp(std::string_view source, int language, bool isTyped) {
  return PhpReader(source, language, isTyped).Run();
}
