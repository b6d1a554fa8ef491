// What JavaScript adds to the lines of a source in braces. A line's end ends a statement without a sign, and one
// statement can hold several functions, objects and lists, of which some have lines of their own.

#include "entry/lines/brace_reader.h"
#include "entry/lines/readers.h"

namespace {

class JavaScriptReader : public BraceReader {
 public:
  using BraceReader::BraceReader;

  std::string WithSigns() const {
    std::string text;
    for (size_t at = 0, from = 0; at < Count(); from = tokens_[at++].end) {
      text += source_.substr(from, tokens_[at].end - from);
      if (LacksSignBehind(at)) text += ';';
    }
    return text;
  }

 private:
  // --- The calls of a chain

  std::optional<LineEnd> EndByOwnRule(size_t first) const override {
    const size_t link = HoldsAround(first) == Holds::Statements ? FirstLink(first) : npos;
    return link == npos ? std::nullopt : std::optional(LineEnd{.last = Before(link), .isChained = true});
  }
  // "load().then(a => {...}).catch(b => {...})": where the calls begin that have rows of their own; npos: it has one.
  size_t FirstLink(size_t first) const {
    const bool beginsValue = !IsSign(Text(first)) || Contains("$[\"'`", Text(first).substr(0, 1));
    if (!beginsValue || EndOfHead(first) != npos) return npos;
    size_t link = npos, dot = npos;
    int functions = 0;
    for (size_t at = first; at < Count() && Text(at) != ";" && !IsClosing(Text(at)); at = Next(at)) {
      if (Text(at) == ".") dot = at;
      if (Text(at) == "." && link == npos && BeginsItsLine(at)) link = at;
      if (!HoldsValues(at)) return npos;
      const bool isFunction = Text(at) == "(" && dot != npos && HoldsBraces(at);
      if (isFunction && link == npos) link = dot;
      functions += isFunction;
      if (IsOpening(Text(at)) && partner_[at] == npos) return isFunction && functions > 1 ? link : npos;  // still typed
      at = EndOf(at);
      if (Next(at) < Count() && IsLastOfLine(at) && !GoesOn(Text(at), Text(Next(at)))) break;
    }
    return functions > 1 ? link : npos;
  }

  // --- The block of a statement

  Bracket MeetBracket(Line& line, size_t open) const override {
    if (!line.block) line.block = BlockOfStatement(line.statement, line.around, Count());
    const size_t close = partner_[open], block = *line.block;
    const bool isPassed = close != npos && (close == line.head || block == npos || block < open || block > close);
    // Remarks in another function than that of the block need rows, too.
    const bool isBody = !HoldsValues(open);
    if (isPassed && close != line.head && block != npos && (isBody || HoldsBlock(open)) &&
        AnyOf(open, close, [&](size_t at) { return IsComment(at); }))
      return isBody ? Bracket::EndsLine : Bracket::IsEntered;
    return isPassed ? Bracket::IsPassed : open == block ? Bracket::EndsLine : Bracket::IsEntered;
  }

  // The lines of a statement stand below it from the largest of its functions, objects and lists, or all of them as the
  // items of one list; npos: it has one line.
  size_t BlockOfStatement(size_t first, Holds around, size_t end) const {
    size_t open = npos, size = 0;
    for (size_t at = first; at < end; at = Next(at)) {
      if (IsOpening(Text(at))) {
        const size_t weight = WeightOf(at);
        if (weight > size) open = at, size = weight;
        if (partner_[at] == npos) break;
        at = partner_[at];
      }
      const std::string_view text = Text(at), behind = Text(Next(at));
      if (end < Count()) continue;
      const bool endsItem = around == Holds::Links ? text == ")" && behind == "." : text == ",";
      if (text == ";" || IsClosing(behind) || (around != Holds::Statements && endsItem)) break;
      if (IsLastOfLine(at) && behind != "{" && !GoesOn(text, behind)) break;
    }
    const bool isBlock = open == npos || Text(open) == "{" || (Text(open) == "[" && IsLastOfLine(open)) ||
                         CountBlocks(open, Text(open) == "[") > 1;
    return isBlock ? open : BlockOfStatement(Next(open), Holds::Statements, std::min(partner_[open], Count()));
  }
  // How much speaks for this bracket as the block: its size, and above all that it holds statements. 0: it can't be.
  size_t WeightOf(size_t open) const {
    const bool hasLines =
        partner_[open] == npos ||
        (BreaksWithin(open) && (Text(open) == "{" || HoldsBraces(open) || (Text(open) == "[" && IsLastOfLine(open))));
    if (!hasLines || NamesParts(open)) return 0;
    return std::min(partner_[open], Count()) - open + (CountBlocks(open, false) > 0 ? Count() : 0);
  }
  // The items among the brackets that hold statements, or values over several lines.
  int CountBlocks(size_t open, bool mayHoldValues) const {
    const size_t close = std::min(partner_[open], Count());
    int blocks = !HoldsValues(open);
    bool hasBlock = false;  // the item
    for (size_t at = Next(open); at < close; at = Next(at)) {
      if (Text(at) == ",") hasBlock = false;
      if (!IsOpening(Text(at))) continue;
      const size_t end = std::min(partner_[at], close);
      for (size_t inner = at; inner < end && !hasBlock; inner = Next(inner)) {
        const bool isBlock = Text(inner) == "{" && (mayHoldValues || !HoldsValues(inner));
        hasBlock = isBlock && BreaksBetween(inner, std::min(partner_[inner], Count() - 1));
        blocks += hasBlock;
      }
      at = end;
    }
    return blocks;
  }
  bool HoldsBraces(size_t open) const {  // over several lines
    return AnyOf(open + 1, std::min(partner_[open], Count()), [&](size_t at) {
      return Text(at) == "{" && (partner_[at] == npos ? !HoldsValues(at) : BreaksWithin(at));
    });
  }
  // "const {a, b} = c", "import a, {b} from 'c'", "export {a}", and what is given to "f(a = {}) {".
  bool NamesParts(size_t open) const {
    const std::string_view behind = partner_[open] == npos ? "" : Text(Next(partner_[open]));
    const size_t before = Before(open);
    if (Text(open) == "(")
      return HasWord(" { => ", behind) || Text(before) == "function" || Text(Before(before)) == "function";
    const bool isOfModule = behind == "from" || HasWord(" export import ", Text(before)) ||
                            (Text(before) == "," && Text(Before(Before(before))) == "import");
    return behind == "=" || (isOfModule && Text(open) == "{");
  }

  // --- Where a line ends

  // Members of an object are named, and stand in lines of their own beside a block.
  bool EndsElement(const Line& line, size_t comma) const override {
    const size_t next = Next(comma);
    return BraceReader::EndsElement(line, comma) || Text(Next(next)) == ":" || IsClosing(Text(line.first)) ||
           BlockOfStatement(next, Holds::Elements, Count()) != npos;
  }
  bool EndsWithLine(const Line& line, size_t at, size_t next) const override {
    const bool isOpen = at == line.first && HasWord(" const let var ", Text(at));  // what it declares stands below it
    return !isOpen && !GoesOn(Text(at), Text(next));
  }
  bool NeedsNoSignBefore(size_t) const override { return true; }  // a line's end stands for it
  bool LacksSignBehind(size_t at) const override {
    const std::string_view behind = Text(Next(at));
    if (IsComment(at) || !IsLastOfLine(at) || HasWord(" ; { : ", Text(at)) || behind == "{" || GoesOn(Text(at), behind))
      return false;
    const size_t open = BracketAround(0, std::min(at, partner_[at]));
    if (Text(open) != "{" || HoldsValues(open)) return false;
    size_t first = Next(open);  // of the statement
    for (size_t each = first; EndOf(each) < at; each = Behind(each)) {
      const size_t last = EndOf(each), next = Next(last);
      if (Text(last) == ";" || (IsLastOfLine(last) && !GoesOn(Text(last), Text(next)))) first = next;
    }
    const bool isAlone = first == Next(open) && IsClosing(behind);  // "x => { return x }"
    return !isAlone && !(Text(at) == "}" && EndsWithBody(first, at));
  }
  bool IsNote(size_t first) const override {  // "#size = 1" is none, "#!/usr/bin/env node" is
    return Text(first) == "@" || (Text(first) == "#" && Text(Next(first)) == "!");
  }
};

}  // namespace

std::string WithSignsInside(std::string_view line, int language) {
  const bool hasLines = IsJavaScriptLanguage(language) && Contains(line, "\n");
  return hasLines ? JavaScriptReader(line, language, false).WithSigns() : std::string(line);
}

const LineSplitter SplitJavaScript = SplitBy<JavaScriptReader>;
