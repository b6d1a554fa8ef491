// What PHP adds to the lines of a source in braces: notes above a declaration.
#include "entry/lines/brace_reader.h"
#include "entry/lines/readers.h"

namespace {

class PhpReader : public BraceReader {
 public:
  using BraceReader::BraceReader;

 private:
  bool EndsWithLine(const Line& line, size_t at, size_t next) const override {  // "#[Test]"
    return Text(line.first) == "#" ? Text(at) == "]" : BraceReader::EndsWithLine(line, at, next);
  }
};

}  // namespace

std::vector<SourceLine> SplitPhp(std::string_view source, int language, bool isTyped) {
  return PhpReader(source, language, isTyped).Run();
}
