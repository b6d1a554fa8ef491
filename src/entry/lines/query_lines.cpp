// SQL: tables hold columns, routines hold statements.
#include <algorithm>

#include "base/query_words.h"
#include "base/same_source.h"
#include "entry/lines/readers.h"
#include "entry/lines/token_reader.h"

namespace {

class QueryReader : public LineReader {
  using LineReader::LineReader;

  enum class Block : uint8_t { Table, Routine };

  bool IsIn(Block block) const { return !open_.empty() && open_.back() == block; }
  // "GO", "/", ".mode box": told to the program that runs the statements, a line each.
  bool IsCommand(size_t at) const {
    if (at >= Count() || !BeginsItsLine(at)) return false;
    return (EndsItsLine(at) && HasWord(" go / ", Word(at))) || Text(at) == "." || Text(at) == "\\" ||
           Word(at) == "delimiter";
  }
  // Behind "$$", which quotes what a routine does.
  size_t EndOfDollars(size_t at) const {
    if (Text(at) != "$") return at;
    const size_t close = source_.find_first_of("$ \t\n;", tokens_[at].end);
    if (close == npos || source_[close] != '$') return at;
    const std::string_view mark = source_.substr(tokens_[at].begin, close + 1 - tokens_[at].begin);
    const size_t end = std::min(source_.find(mark, close + 1), source_.size());
    while (at + 1 < Count() && tokens_[at + 1].begin < end + mark.size()) ++at;
    return at;
  }

  bool HoldsStatements(size_t first) const {
    if (!HasWord(" alter create ", Word(first))) return false;
    for (size_t at = Next(first); at < Count() && !HasWord(" ( ; as begin ", Word(at)); at = Next(at)) {
      if (HasWord(" event function package procedure trigger ", Word(at))) return true;
    }
    return false;
  }
  // "BEGIN" above statements, and not that of a transaction.
  bool BeginsBlock(size_t at) const {
    constexpr std::string_view kTransaction = " ; concurrent deferred exclusive immediate tran transaction work ";
    if (Word(at) != "begin" || Next(at) >= Count()) return false;
    const std::string behind = Word(Next(at));
    return !HasWord(kTransaction, behind) && !IsSlipOf(behind, "transaction");
  }

  // Somebody forgot the comma: "a integer" above "b text".
  bool EndsTypedColumn(size_t first, size_t at) const {
    constexpr std::string_view kGoesOn =
        " , ( ) auto_increment collate comment default generated not null on references ";
    const size_t next = Next(at);
    const bool isNameOfRule = Word(first) == "constraint" && Next(first) == at;  // "constraint a" above "check (b > 0)"
    const bool isOfColumn = Word(next) == "primary" && Text(Next(Next(next))) != "(";
    return isTyped_ && Text(at) != "," && !isNameOfRule && !isOfColumn && IsLastOfLine(at) && next < Count() &&
           !HasWord(kGoesOn, Word(next));
  }
  // Somebody forgot the ";": "delete from books" above "commit".
  bool EndsTypedQuery(size_t first, size_t at) const {
    constexpr std::string_view kBegins =
        " alter commit create delete describe drop explain grant insert merge pragma replace revoke rollback select "
        "show truncate update use vacuum ";
    const size_t next = Next(at);
    const bool begins = HasWord(kBegins, Word(next)) || (Word(next) == "begin" && !HoldsStatements(first));
    return isTyped_ && IsLastOfLine(at) && begins && Text(at) != ";" &&
           !GoesOnWithQuery(source_.substr(tokens_[first].begin, tokens_[at].end - tokens_[first].begin),
                            source_.substr(tokens_[next].begin));
  }
  // "SELECT 1" above "END", but not the last value of a "CASE".
  bool EndsBeforeEnd(size_t first, size_t at) const {
    const bool isInRoutine = IsIn(Block::Routine) || (isTyped_ && open_.empty());
    if (!isInRoutine || Word(first) == "end" || Text(at) == ";" || !IsLastOfLine(at) || Word(Next(at)) != "end")
      return false;
    int cases = 0;
    for (size_t each = first; each <= at; each = Next(each)) cases += (Word(each) == "case") - (Word(each) == "end");
    return cases <= 0;
  }

  int LevelOf(size_t) const override { return int(open_.size()); }
  bool IsElement(size_t first) const { return IsIn(Block::Table) && Text(first) != ")"; }
  size_t EndOfLine(size_t first) override {
    // Somebody forgot the ")" of a table.
    if (IsIn(Block::Table) && BeginsQuery(source_.substr(tokens_[first].begin))) open_.pop_back();
    if (IsComment(first) && EndsItsLine(first)) return first;
    if (IsCommand(first)) {
      while (!EndsItsLine(first)) ++first;
      return first;
    }
    const bool isTable = CreatesTable(source_.substr(tokens_[first].begin, 100)), isElement = IsElement(first);
    const bool isBody = HoldsStatements(first) || HasWord(" else if while ", Word(first)) || IsIn(Block::Routine);
    for (size_t at = first; at < Count(); at = Next(at)) {
      at = EndOfDollars(at);
      const std::string_view text = Text(at);
      if (at + 1 < Count() && tokens_[at + 1].isHereText) return at + 1;
      if (text == ";" || text == "//" || (text == "," && isElement)) return at;
      if (BeginsBlock(at) && (isBody || at == first))
        return HasWord(kBehindBegin, Word(Next(at))) ? Next(at) : at;  // "BEGIN TRY"
      if (text == "(") {
        const size_t close = partner_[at];
        const bool isLong = close == npos ? EndsItsLine(at) : BreaksBetween(at, close);
        if (isTable && isLong) return at;
        if (close == npos) break;
        at = close;
      }
      const size_t next = Next(at);
      if (next >= Count()) return at;
      const bool endsAlone = Word(first) == "end" && IsLastOfLine(at) && Text(next) != ";";  // "END" above "ELSE"
      if ((isElement && (Text(next) == ")" || EndsTypedColumn(first, at))) || IsCommand(next) || endsAlone ||
          EndsTypedQuery(first, at) || EndsBeforeEnd(first, at))
        return at;
    }
    return Count() - 1;
  }

  void Follow(SourceLine& line, size_t first, size_t last) override {
    line.isKept = IsCommand(first) || tokens_[last].isHereText;
    line.isElement = IsElement(first);
    const size_t begin = last > first && HasWord(kBehindBegin, Word(last)) ? Before(last) : last;
    line.opensBlock = Text(last) == "(" || BeginsBlock(begin);
    const bool endsQuery = !line.isKept && (EndsTypedQuery(first, last) || EndsBeforeEnd(first, last));
    line.lacksEndSign = !line.opensBlock && (line.isElement ? EndsTypedColumn(first, last) : endsQuery);
    const std::string word = Word(first), behind = Word(Next(first));
    const bool isInner = HasWord(" case if loop repeat while ", behind);  // which stand among the statements
    const bool isTable = IsIn(Block::Table);
    line.endsBlock = word == ")" ? isTable || open_.empty() : word == "end" && !isInner && !isTable;
    if (line.endsBlock) line.level = int(open_.size()) - 1;  // -1: of the block around this source
    if (line.endsBlock && !open_.empty()) open_.pop_back();
    if (line.opensBlock) open_.push_back(Text(last) == "(" ? Block::Table : Block::Routine);
    // A query is read in the lines that somebody gave it.
    if (!line.opensBlock) line.text = TextOfLines(source_, line.begin, line.end, kSQL);
  }

  std::vector<Block> open_;
};

}  // namespace

const LineSplitter SplitQueries = SplitBy<QueryReader>;
