// What style sheets have in place of the statements of a program.
#include "entry/lines/brace_reader.h"
#include "entry/lines/readers.h"

namespace {

class StyleReader : public BraceReader {
  using BraceReader::BraceReader;

  // Between these marks pages hide their sheet from browsers that know none, and drawings theirs from readers of data.
  std::optional<LineEnd> EndByOwnRule(size_t first) const override {
    const bool isMark = HasWord(" <!-- --> <![CDATA[ ]]> ", Text(first));
    return isMark ? std::optional(LineEnd{.last = first, .isKept = true}) : std::nullopt;
  }
  bool OpensBody(size_t, size_t brace) const override { return !HoldsValues(brace); }
  bool EndsWithBrace(size_t, size_t) const override { return true; }
  bool NeedsNoSignBefore(size_t brace) const override { return Text(brace) == "}" && partner_[brace] != npos; }
  bool BeginsRule(size_t at) const {  // "h2, h3 {"
    while (Text(at) != "{" && !EndsItsLine(at)) ++at;
    return Text(at) == "{";
  }
  // "color: red" above "min-height: 0" or ".menu"
  bool EndsTypedLine(const Line& line, size_t at, size_t next) const override {
    if (HasWord(" : , ", Text(at)) || Text(line.first) == "@") return false;
    size_t colon = next;
    while (HasWord(" - -- ", Text(colon)) || !IsSign(Text(colon))) colon = Next(colon);
    return Text(colon) == ":" || HasWord(" & . @ > ", Text(next)) || BeginsRule(next);
  }
};

}  // namespace

const LineSplitter SplitStyleSheet = SplitBy<StyleReader>;
