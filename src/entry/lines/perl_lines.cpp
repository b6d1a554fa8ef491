// What Perl adds to the lines of a source in braces: blocks that are values, words behind a statement, reports.

#include "base/block_words.h"
#include "entry/lines/brace_reader.h"
#include "entry/lines/readers.h"

namespace {

class PerlReader : public BraceReader {
  using BraceReader::BraceReader;

  std::optional<LineEnd> EndByOwnRule(size_t first) const override {
    size_t end = PictureOfFormat(first);
    if (end == npos && !IsAttemptInRows(first, Next(first))) end = EndOfAttempt(first);
    return end == npos ? std::nullopt : std::optional(LineEnd{.last = end, .isKept = BreaksBetween(first, end)});
  }

  // "format STDOUT =" with the picture of a report, which no ";" ends.
  size_t PictureOfFormat(size_t first) const {
    size_t at = first;
    while (!EndsItsLine(at)) ++at;
    return Text(at) == "=" && at + 1 < Count() && tokens_[at + 1].isHereText ? at + 1 : npos;
  }

  // "eval {...} || do {...};" is one statement with two blocks, and no row has both; npos for others.
  size_t EndOfAttempt(size_t first) const {
    const size_t open = Next(first);
    if (!HasWord(" do eval ", Text(first)) || Text(open) != "{" || partner_[open] == npos ||
        !HasWord(" || // and or ", Text(Next(partner_[open]))))
      return npos;
    size_t at = partner_[open];
    while (at < Count() && Text(at) != ";" && !IsClosing(Text(Next(at)))) at = EndOf(Next(at));
    return std::min(at, Count() - 1);
  }
  // "eval {...} or do {...};" over several lines, where "or" has a row of its own.
  bool IsAttemptInRows(size_t first, size_t brace) const {
    const size_t end = Next(first) == brace ? EndOfAttempt(first) : npos;
    return end != npos && Text(Next(partner_[brace])) == "or" && BreaksBetween(brace, end);
  }

  bool FillsValue(size_t brace) const override {
    const size_t before = Before(brace);
    const std::string_view word = Text(Before(before));  // "use constant {", "@ages{"
    return (Text(before) != ")" && HasWord(" $ @ % use ", word)) ||
           (HasWord(" bless grep map sort ", Text(before)) && word != "sub");
  }
  bool OpensBody(size_t first, size_t brace) const override {
    while (Text(first) == "}") first = Next(first);
    const bool isHead = IsBlockWord(Text(first), language_) && !NeedsBraces(Text(first), language_);  // "try" is a call
    return first == brace || isHead || HasWord(" BEGIN END sub ", Text(first)) || IsAttemptInRows(first, brace);
  }

  // The last statement of a block has no ";" there; "map { $_ => 1 }" is no block.
  bool NeedsNoSignBefore(size_t brace) const override {
    const size_t open = Text(brace) == "}" ? partner_[brace] : npos;
    const size_t before = Before(open);
    return HasWord(" ) BEGIN END continue do else eval sub ", Text(before)) || Text(Before(before)) == "sub";
  }
  bool LacksEndSign(const Line& line, size_t at) const override {
    if (HasWord(" ; { : , ", Text(at)) || !(isTyped_ || NeedsNoSignBefore(Next(at)))) return false;
    if (Text(at) != "}") return true;
    if (at != line.first) return !EndsWithBody(line.first, at);  // "$_[0]{a}"
    // "eval {...}", but "catch ($error) {...}"
    const bool isCall = HasWord(" catch do eval finally sub try ", Text(Before(partner_[at])));
    return isCall && !HasWord(" : catch finally or ", Text(Next(at))) && IsValue(at);
  }

  // --- Lines that were typed without ";"

  bool EndsTypedLine(const Line& line, size_t at, size_t next) const override {
    const std::string_view behind = Text(next);
    const bool isObject = at > line.first && Text(Before(at)) == "->" && Text(at) == "new";  // "Box->new" is whole
    const bool isVariable = BeginsVariable(next);
    if (isObject || isVariable)
      return !GoesOn(isObject ? "" : Text(at), isVariable ? "" : behind) && (isObject || !AwaitsValue(line.first, at));
    if (Contains("\"'", behind.substr(0, 1)) || !BraceReader::EndsTypedLine(line, at, next)) return false;
    if (behind == "(") return true;
    if (Text(at) == "return") return !IsModifierOf(next);
    return !AwaitsValue(line.first, at) && !IsModifierOf(next) && Text(Next(next)) != "=>" &&
           !GoesOnList(line.first, at, behind);
  }
  // "x" repeats what stands before it, and alone on its line it is a name.
  bool IsNameAlone(size_t at) const {
    return HasWord(" and cmp eq ge gt le lt ne or x xor ", Text(at)) && BeginsItsLine(at) && EndsItsLine(at);
  }
  // "%sizes", which is no rest of a division.
  bool BeginsVariable(size_t at) const {
    const size_t name = Next(at);
    return HasWord(" % & ", Text(at)) && name < Count() && tokens_[name].begin == tokens_[at].end &&
           (!IsSign(Text(name)) || Text(name) == "$");
  }
  bool AwaitsValue(size_t first, size_t at) const {
    constexpr std::string_view kOpen =
        " !~ -> .= // //= =~ ||= and cmp eq ge grep gt join keys le lt map ne or push return sort x xor ";
    const bool isVariable = at > first && HasWord(" $ @ % & -> :: ", Text(at - 1));  // "$x", "%map"
    return !isVariable && (HasWord(kOpen, Text(at)) || CanFollow(Text(at))) && !IsNameAlone(at);
  }
  // "if" behind a statement says when that runs.
  bool CanFollow(std::string_view word) const {
    const BlockWord* const row = FindBlockWord(word, language_);
    return row && row->head == BlockWord::Condition && row->goesOnWith.empty();
  }
  // "if $a" goes on with the statement above it, while "if ($a) {" and "foreach my $x (@list) {" begin another.
  bool IsModifierOf(size_t next) const {
    if (HasWord(" cmp eq ne x xor ", Text(next))) return !IsNameAlone(next);
    if (!CanFollow(Text(next))) return false;
    size_t open = Next(next);
    while (open < Count() && open < next + 5 && !HasWord(" ( ; ", Text(open))) open = Next(open);
    const size_t block = Text(open) == "(" && partner_[open] != npos ? Next(partner_[open]) : Count();
    return Text(open) != "(" || (block < Count() && Text(block) != "{");
  }
  // "sort { $a <=> $b }" above "@c;", "return" with "map" below it
  bool GoesOnList(size_t first, size_t at, std::string_view behind) const {
    constexpr std::string_view kLists = " grep keys map reverse sort values ";
    return (HasWord(kLists, behind) && HasWord(" foreach my push return ", Text(first))) ||
           (Text(at) == "}" && AnyOf(first, at, [&](size_t each) { return HasWord(kLists, Text(each)); }));
  }
};

}  // namespace

const LineSplitter SplitPerl = SplitBy<PerlReader>;
