// Scenes, whose lines say nothing: a bracket begins what stands in it, and its partner ends that, wherever both are.
#include <algorithm>

#include "entry/lines/readers.h"
#include "entry/lines/token_reader.h"

namespace {

class BracketReader : public LineReader {
  using LineReader::LineReader;

  int LevelOf(size_t first) const override { return open_ - IsClosing(Text(first)); }
  void Follow(SourceLine& line, size_t first, size_t last) override {
    line.endsBlock = IsClosing(Text(first));
    if (line.endsBlock && Text(last) == ",") line.text = LineOf(first, last - 1).text;  // which says nothing
    line.opensBlock = IsOpening(Text(last));
    open_ = std::max(line.level, 0) + line.opensBlock;
  }
  size_t EndOfLine(size_t first) override {
    const size_t behind = WithComments(first) + 1;
    if (IsClosing(Text(first))) return Text(behind) == "," ? behind : first;
    if (HasWord(" EXTERNPROTO PROTO ", Text(first))) return EndOfPrototype(first);
    for (size_t at = first;; at = Next(at)) {
      if (IsOpening(Text(at)) && (partner_[at] == npos || BreaksWithin(at))) return at;
      at = EndOf(at);
      const size_t next = Next(at);
      if (IsClosing(Text(next)) || (IsLastOfLine(at) && !IsOpening(Text(next)))) return at;  // not "Group" above "{"
    }
  }

  // "PROTO Lamp [ field SFBool on TRUE ] {": its fields stand in its head, and behind that of another file its address.
  size_t EndOfPrototype(size_t first) const {
    size_t at = first;
    while (at < Count() && Text(at) != "[") at = Next(at);
    if (EndOf(at) == at) return Count() - 1;
    at = Behind(at);
    return Text(at) == "[" ? EndOf(at) : std::min(at, Count() - 1);
  }

  int open_ = 0;
};

}  // namespace

const LineSplitter SplitAtBrackets = SplitBy<BracketReader>;
