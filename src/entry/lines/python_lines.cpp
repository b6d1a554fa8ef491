// Python, whose blocks stand further in than their heads.
#include "entry/lines/python_lines.h"

#include <algorithm>
#include <limits>

#include "base/block_words.h"
#include "base/modifiers.h"
#include "entry/lines/readers.h"
#include "entry/lines/token_reader.h"

namespace {

// "whle a:" opens a block, too, which any branch may go on with.
constexpr std::string_view kMistyped = "?";

class PythonReader : public LineReader {
 public:
  PythonReader(std::string_view source, int language, size_t depth, PythonBlocks& blocks)
      : LineReader(source, language, false), blocks_(blocks) {
    if (Count() > 0) StandIn(depth);
  }

 private:
  bool IsHead(size_t first) const {
    const bool isVariable = HasWord(" : = . , ) ", Text(Next(first)));  // "match"
    return IsBlockWord(Text(first), language_) || Declares(first) ||
           (HasWord(" case match ", Text(first)) && !isVariable);
  }

  bool Declares(size_t first) const {  // "async def"
    return IsModifier(Text(first), language_) || IsDeclaringWord(Text(first), language_);
  }

  // "@property" is a part of what is defined below it. A remark between them keeps its place, and them apart.
  size_t BehindDecorators(size_t first) const {
    size_t at = first;
    while (Text(at) == "@") {
      for (const size_t last = EndOfStatement(at); at <= last; ++at) {
        if (IsComment(at)) return first;
      }
    }
    return Declares(at) ? at : first;
  }

  size_t EndOfLine(size_t first) override { return EndOfStatement(BehindDecorators(first)); }
  size_t EndOfStatement(size_t first) const {
    constexpr std::string_view kStatements = " assert class def del global import pass raise return try while with ";
    const bool isHead = IsHead(first);
    std::vector<size_t> open;
    int lambdas = 0;
    for (size_t at = first; at + 1 < Count(); ++at) {
      const std::string_view text = IsComment(at) ? "" : Text(at);
      if (IsOpening(text)) open.push_back(at);
      if (IsClosing(text) && !open.empty()) open.pop_back();
      if (open.empty()) {
        lambdas += text == "lambda";
        const bool endsHead = text == ":" && isHead && lambdas-- == 0;
        if (text == ";" || (endsHead && !IsHead(at + 1))) return WithComments(at);
        if (EndsItsLine(at) && !IsContinued(at)) return at;
      } else if (EndsItsLine(at) && partner_[open[0]] == npos) {  // somebody forgot the bracket
        const auto isLambda = [&](size_t each) { return Text(each) == "lambda"; };
        const bool endsHead = text == ":" && isHead && Text(open.back()) == "(" && !AnyOf(open.back(), at, isLambda);
        if (endsHead || HasWord(kStatements, Text(at + 1)) || ColumnOf(at + 1) < ColumnOf(first)) return at;
      }
    }
    return Count() - 1;
  }

  // --- Columns

  int ColumnOf(size_t at) const {
    if (at == 0 && begin_ > 0) return begin_;
    if (at == Count()) return 0;
    const size_t begin = tokens_[at].begin, start = begin == 0 ? 0 : source_.rfind('\n', begin - 1) + 1;
    return WidthOf(source_.substr(start, begin - start));
  }
  int LevelOf(size_t first) const override {
    const int column = ColumnOf(first);
    return int(std::ranges::count_if(blocks_.heads, [&](int head) { return head < column; }));
  }
  // The next statement behind the token that begins a line, and stands further out than the column.
  size_t NextLine(size_t last, int column = std::numeric_limits<int>::max()) const {
    size_t at = last + 1;
    while (at < Count() && (IsComment(at) || !BeginsItsLine(at) || ColumnOf(at) >= column)) at = EndOfStatement(at) + 1;
    return at;
  }

  // Who marks code with the mouse begins at its first letter. The lines behind it tell which blanks it lost.
  int BeginOf(size_t depth) const {
    if (ColumnOf(0) > 0) return ColumnOf(0);
    size_t last = EndOfStatement(BehindDecorators(0));
    const size_t next = NextLine(last);
    while (IsComment(last)) --last;
    const bool isHead = Text(last) == ":" && IsLastOfLine(last);
    const int begin = isHead ? BeginOfHead(next, depth) : BeginBeside(next, depth);
    return blocks_.opensBlock ? std::max(begin, blocks_.heads.back() + 1) : begin;
  }
  // A head stands further out than its block, where a later line does or one that is open.
  int BeginOfHead(size_t next, size_t depth) const {
    const auto& [heads, words, column, opensBlock] = blocks_;
    const int inner = ColumnOf(next);
    const size_t outer = NextLine(next - 1, inner);
    int begin = outer < Count() || heads.size() == depth ? ColumnOf(outer) : inner * int(depth) / int(depth + 1);
    for (const int open : heads) begin = open < inner ? std::max(begin, open) : begin;
    if (opensBlock) return std::max(begin, (heads.back() + inner) / 2);
    return column < inner ? std::max(begin, column) : begin;
  }
  // Any other line stands beside the next one, unless its own block has to end there.
  int BeginBeside(size_t next, size_t depth) const {
    const auto& [heads, words, column, opensBlock] = blocks_;
    const int beside = ColumnOf(next);
    const bool isLast = IsBranchWord(Text(next), language_) || HasWord(" break continue raise return ", Text(0));
    const int begin = beside + (depth > 0 && isLast);
    const auto isRoutine = [](const std::string& word) { return HasWord(" async def ", word); };
    const auto routine = size_t(std::ranges::find_if(words, isRoutine) - words.begin());
    const bool isInRoutine = routine < heads.size() && HasWord(" return self ", Text(0));
    return isInRoutine ? std::max(begin, heads[routine] + 1) : begin;
  }

  // Takes its place in the blocks around. Where nobody knows their columns, that of the first line has to tell them.
  void StandIn(size_t depth) {
    std::vector<int>& heads = blocks_.heads;
    const bool isPiece = Contains(source_, "\n");                                      // else it has a blank too many
    if (isPiece && !blocks_.opensBlock && ColumnOf(0) > blocks_.column) blocks_ = {};  // it comes from elsewhere
    begin_ = BeginOf(depth);
    if (heads.size() == depth) return;
    blocks_ = {};
    for (int level = 1; level <= int(depth); ++level) heads.push_back(begin_ * level / int(depth) - 1);
  }

  // The line stands in the column of its decorators, also where they are all that somebody marked without its blanks.
  void Follow(SourceLine& line, size_t first, size_t last) override {
    std::vector<int>& heads = blocks_.heads;
    const int column = EndBlocks(first);
    line.level = int(heads.size());
    const bool isBranch = IsBranchWord(Text(first), language_);
    // Comments above the line belong to it, or to the blocks before it where they stand further in.
    for (size_t at = lines_.size() - 1; at-- > 0 && lines_[at].text.starts_with('#');)
      lines_[at].level = isBranch ? line.level + 1 : std::max(line.level, lines_[at].level);
    const size_t statement = BehindDecorators(first);
    if (statement > first)
      line.text = TextOfLines(source_, line.begin, tokens_[statement - 1].end, language_) + "\n" +
                  LineOf(statement, WithComments(last)).text;
    line.opensBlock = Text(last) == ":";
    const bool isElseIf = Text(statement) == "else" && Text(Next(statement)) == "if";
    const bool isMistyped = line.opensBlock && (!IsHead(statement) || isElseIf);
    blocks_.words.resize(heads.size());
    blocks_.words.emplace_back(isMistyped ? kMistyped : Text(statement));
    blocks_.opensBlock = line.opensBlock;
    if (BeginsItsLine(first)) blocks_.column = column;
    if (line.opensBlock) heads.push_back(column);
  }

  // Ends the blocks that the line doesn't stand in. Returns its column, as it should be: what is typed behind "if a:"
  // belongs to that before anybody has indented it, and "else:" is typed where the block before it ends.
  int EndBlocks(size_t first) {
    std::vector<int>& heads = blocks_.heads;
    const bool isBelow = blocks_.opensBlock;
    int column = ColumnOf(first);
    while (BeginsItsLine(first) && !heads.empty() && heads.back() >= column && !(isBelow && heads.back() == column))
      heads.pop_back();
    if (isBelow && !heads.empty()) column = std::max(column, heads.back() + 1);
    const auto isLastAt = [&](size_t level) {
      const std::string word = level < blocks_.words.size() ? blocks_.words[level] : "";
      return word == kMistyped || GoesOnWith(Text(first), word, language_);
    };
    size_t level = heads.size();
    if (!IsBranchWord(Text(first), language_) || isLastAt(level)) return column;
    while (level > 0 && !isLastAt(level - 1)) --level;
    if (level == 0) return column;
    column = heads[level - 1];
    heads.resize(level - 1);
    return column;
  }

  PythonBlocks& blocks_;  // that are open
  int begin_ = 0;         // the column of the first line
};

}  // namespace

const LineSplitter SplitPython = [](std::string_view source, int language, bool) {
  PythonBlocks blocks;
  return SplitPiece(source, language, 0, blocks);
};

std::vector<SourceLine> SplitPiece(std::string_view piece, int language, size_t depth, PythonBlocks& blocks) {
  return PythonReader(piece, language, depth, blocks).Run();
}

std::string BlanksBehind(std::string_view source, int language) {
  PythonBlocks blocks;
  SplitPiece(source, language, 0, blocks);
  return std::string(size_t(blocks.opensBlock ? blocks.heads.back() + 4 : blocks.column), ' ');
}
