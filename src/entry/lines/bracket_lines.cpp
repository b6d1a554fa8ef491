// Scenes, whose lines say nothing: a bracket begins what stands in it, and its partner ends that, wherever both are.
#include <algorithm>

#include "entry/lines/readers.h"
#include "entry/lines/token_reader.h"

namespace {

class BracketReader : TokenReader {
 public:
  using TokenReader::TokenReader;

  std::vector<SourceLine> Run() {
    std::vector<SourceLine> lines;
    int open = 0;
    for (size_t first = 0, next = 0; first < Count(); first = next) {
      const size_t last = EndOfLine(first);
      next = WithComments(last) + 1;
      lines.push_back(LineOf(first, next - 1));
      SourceLine& line = lines.back();
      line.endsBlock = IsClosing(Text(first));
      if (line.endsBlock) --open;
      line.level = open;
      open = std::max(open, 0);
      line.opensBlock = IsOpening(Text(last));
      if (line.opensBlock) ++open;
      if (line.endsBlock && Text(next) == ",") line.end = tokens_[next++].end;  // which says nothing
    }
    return lines;
  }

 private:
  size_t EndOfLine(size_t first) const {
    if (IsClosing(Text(first))) return first;
    if (HasWord(" EXTERNPROTO PROTO ", Text(first))) return EndOfPrototype(first);
    for (size_t at = first;; at = Next(at)) {
      if (IsOpening(Text(at)) && (partner_[at] == npos || BreaksWithin(at))) return at;
      at = EndOf(at);
      const size_t next = Next(at);
      if (IsClosing(Text(next))) return at;
      if (IsLastOfLine(at) && !IsOpening(Text(next))) return at;  // "Group" above "{"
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
};

}  // namespace

std::vector<SourceLine> SplitAtBrackets(std::string_view source, int language, bool) {
  return BracketReader(source, language).Run();
}
