// Python, whose blocks stand further in than their heads.
#include <algorithm>
#include <utility>

#include "base/block_words.h"
#include "base/modifiers.h"
#include "entry/lines/readers.h"
#include "entry/lines/token_reader.h"

namespace {

class PythonReader : TokenReader {
 public:
  using TokenReader::TokenReader;

  std::vector<SourceLine> Run() {
    for (size_t first = 0, last = 0; first < Count(); first = last + 1) {
      const size_t statement = BehindDecorators(first);
      last = EndOfLine(statement);
      lines_.push_back(LineOf(statement, last));
      if (statement > first) {
        lines_.back().begin = tokens_[first].begin;
        lines_.back().text.insert(
            0, TextOfLines(source_, tokens_[first].begin, tokens_[statement - 1].end, language_) + "\n");
      }
      if (IsComment(first)) {
        comments_.push_back({lines_.size() - 1, ColumnOf(first)});
      } else {
        Place(statement, last);
      }
    }
    for (const Comment& comment : comments_) lines_[comment.line].level = LevelAt(open_, comment.column);
    return std::move(lines_);
  }

 private:
  struct Head {
    size_t column = 0;
    std::string_view word;
  };
  struct Comment {
    size_t line = 0, column = 0;
  };

  bool IsHead(size_t first) const {
    constexpr std::string_view kNames = " case match ";  // or variables
    const std::string_view behind = Text(Next(first));
    return IsBlockWord(Text(first), language_) || Declares(first) ||
           (HasWord(kNames, Text(first)) && !HasWord(" : = . , ) ", behind));
  }

  bool Declares(size_t first) const {  // "async def"
    return IsModifier(Text(first), language_) || IsDeclaringWord(Text(first), language_);
  }

  // "@property" is a part of what is defined below it. A remark between them keeps its place, and them apart.
  size_t BehindDecorators(size_t first) const {
    size_t at = first;
    while (Text(at) == "@") {
      for (const size_t last = EndOfLine(at); at <= last; ++at) {
        if (IsComment(at)) return first;
      }
    }
    return Declares(at) ? at : first;
  }

  size_t EndOfLine(size_t first) const {
    if (IsComment(first)) return first;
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
        if (text == ";" || (endsHead && (IsLastOfLine(at) || !IsHead(at + 1)))) return WithComments(at);
        if (EndsItsLine(at) && !IsContinued(at)) return at;
      } else if (EndsItsLine(at) && partner_[open[0]] == npos && BeginsStatement(at + 1)) {
        return at;  // somebody forgot the bracket
      }
    }
    return Count() - 1;
  }
  bool BeginsStatement(size_t at) const {
    return HasWord(" assert class def del global import pass raise return try while with ", Text(at));
  }

  size_t ColumnOf(size_t at) const {
    const size_t begin = tokens_[at].begin, start = begin == 0 ? 0 : source_.rfind('\n', begin - 1) + 1;
    size_t column = 0;
    for (const char c : source_.substr(start, begin - start)) column = c == '\t' ? column / 8 * 8 + 8 : column + 1;
    return column;
  }
  static int LevelAt(const std::vector<Head>& open, size_t column) {
    return int(std::ranges::count_if(open, [&](const Head& head) { return head.column < column; }));
  }

  void Place(size_t first, size_t last) {
    const std::vector<Head> before = open_;
    const size_t column = EndBlocks(first);
    SourceLine& line = lines_.back();
    line.level = int(open_.size());
    PlaceComments(before, column, IsBranchWord(Text(first), language_));
    while (IsComment(last)) --last;
    line.opensBlock = Text(last) == ":" && IsHead(first);
    words_.resize(open_.size());
    words_.push_back(Text(first));
    awaitsBlock_ = line.opensBlock;
    if (line.opensBlock) open_.push_back({column, Text(first)});
  }

  // Ends the blocks that the line doesn't stand in. Returns its column, as it should be: what is typed behind "if a:"
  // belongs to that before anybody has indented it, and "else:" is typed where the block before it ends.
  size_t EndBlocks(size_t first) {
    size_t column = ColumnOf(first);
    while (BeginsItsLine(first) && !open_.empty() && open_.back().column >= column &&
           !(awaitsBlock_ && open_.back().column == column))
      open_.pop_back();
    if (awaitsBlock_ && !open_.empty()) column = std::max(column, open_.back().column + 1);
    const auto isLastAt = [&](size_t level) {
      return level < words_.size() && GoesOnWith(Text(first), words_[level], language_);
    };
    size_t level = open_.size();
    if (!IsBranchWord(Text(first), language_) || isLastAt(level)) return column;
    while (level > 0 && !isLastAt(level - 1)) --level;
    if (level == 0) return column;
    column = open_[level - 1].column;
    open_.resize(level - 1);
    return column;
  }

  // Comments above the line belong to it, or to the blocks before it where they stand further in.
  void PlaceComments(const std::vector<Head>& before, size_t column, bool isBranch) {
    const int own = lines_.back().level;
    for (const Comment& comment : std::exchange(comments_, {})) {
      int& level = lines_[comment.line].level;
      level = own;
      if (comment.column > column || isBranch)
        level = std::max(own, isBranch ? own + 1 : LevelAt(before, comment.column));
    }
  }

  std::vector<SourceLine> lines_;
  std::vector<Head> open_;
  std::vector<std::string_view> words_;  // that the last line of each level begins with
  std::vector<Comment> comments_;        // which belong to the line behind them
  bool awaitsBlock_ = false;             // the last line is a head
};

}  // namespace

std::vector<SourceLine> SplitPython(std::string_view source, int language, bool) {
  return PythonReader(source, language).Run();
}
