// Scenes, lists and whatever else has brackets: its lines are those of the source.
#include <algorithm>
#include <utility>

#include "entry/lines/readers.h"
#include "entry/lines/token_reader.h"

namespace {

class BracketReader : TokenReader {
 public:
  using TokenReader::TokenReader;

  std::vector<SourceLine> Run() {
    int open = 0;
    for (size_t first = 0, last = 0; first < Count(); first = last + 1) {
      last = first;
      while (!EndsItsLine(last)) ++last;
      SourceLine line = LineOf(first, last);
      line.endsBlock = !IsComment(first) && IsClosing(Text(first));
      const int before = open;
      int least = open;
      for (size_t at = first; at <= last; ++at) {
        if (IsComment(at)) continue;
        open = std::max(0, open + IsOpening(Text(at)) - IsClosing(Text(at)));
        least = std::min(least, open);
      }
      line.level = !line.endsBlock ? before : before == 0 ? -1 : least;
      line.opensBlock = open > std::max(line.level, 0);
      lines_.push_back(std::move(line));
    }
    return std::move(lines_);
  }

 private:
  std::vector<SourceLine> lines_;
};

}  // namespace

std::vector<SourceLine> SplitAtBrackets(std::string_view source, int language, bool) {
  return BracketReader(source, language).Run();
}
