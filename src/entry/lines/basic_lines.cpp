// Basic, whose blocks stand between words: "If x Then" and "End If".
#include <algorithm>

#include "base/block_words.h"
#include "base/modifiers.h"
#include "base/source_tokens.h"
#include "entry/lines/readers.h"
#include "entry/lines/token_reader.h"

namespace {

class BasicReader : public LineReader {
  using LineReader::LineReader;

  int LevelOf(size_t) const override { return int(open_.size()); }
  size_t EndOfLine(size_t first) override {
    while (!EndsItsLine(first) || (first + 1 < Count() && Contains(GapBehind(first), "_"))) ++first;
    return first;
  }

  // The head that the line ends: "if" for "End If".
  std::string EndedBy(size_t first, size_t last) const {
    if (Text(Next(first)) == "(") return "";  // "loop(1)" is a call
    return BlockEndedBy(Text(first), Next(first) <= last ? Text(Next(first)) : "", language_);
  }

  // The word of the block that the line opens: "if", "sub"; nothing for any other line.
  std::string OpenedBy(size_t first, size_t last) const {
    while (IsModifier(Word(first), kBasic)) first = Next(first);
    const std::string word = Word(first), behind = Word(Next(first));
    const std::string around = open_.empty() ? "" : open_.back();
    if (around == "interface") return "";
    const bool isAccessor =
        around == "property" && IsAccessorWord(word, language_) && (EndsItsLine(first) || behind == "(");
    const bool isHead = isAccessor || BeginsBlock(word, language_) || IsDeclaringWord(word, language_);
    const bool isName = behind == "=" || (behind == "." && GapBehind(first).empty());  // but "With .Size"
    if (!isHead || isName) return LambdaOpenedBy(TokensOf(lines_.back().text, language_).code);
    const auto endsHere = [&](size_t at) { return Text(at) == ":" && !EndedBy(at + 1, last).empty(); };
    if (AnyOf(first, last, endsHere)) return "";  // "For i = 1 To 3: Beep: Next"
    if (word == "if" && Word(last) != "then") return "";
    if (word == "select" && behind != "case" && Word(Next(last)) != "case") return "";  // the last clause of a query
    // A property without a body has no end.
    const bool isShort = word == "property" && !IsAccessorWord(behind, language_);
    const size_t next = Next(last);
    return isShort && !IsAccessorWord(Word(next), language_) && EndedBy(next, Count() - 1) != "property" ? "" : word;
  }

  void Follow(SourceLine& line, size_t first, size_t last) override {
    const std::string word = Word(first);
    if (first == 0 && IsBranchWord(word, language_) && word != "case")  // of a block around this text
      open_.emplace_back(GoesOnWith(word, "if", language_) ? "if" : "try");
    const std::string around = open_.empty() ? "" : open_.back();
    const bool isBranch = word != "case" && GoesOnWith(word, around, language_);
    const bool isCase = word == "case" && (first == 0 || HasWord(" case select ", around));
    if (isBranch || isCase) {
      if (around == "case") open_.pop_back();
      line.level = int(open_.size()) - isBranch;
      line.opensBlock = true;
      if (isCase) open_.push_back(word);
      return;
    }
    if (const std::string ended = EndedBy(first, last); !ended.empty()) {
      if (ended == "select" && !open_.empty() && open_.front() == "case") open_.clear();  // the "select" is around them
      const auto head = std::find(open_.rbegin(), open_.rend(), ended);
      line.endsBlock = open_.empty() || head != open_.rend();
      line.isKept = !line.endsBlock;
      if (open_.empty()) line.level = -1;  // of the block around this source
      if (head == open_.rend()) return;
      open_.erase(std::prev(head.base()), open_.end());
      for (size_t at = first; at <= last && !open_.empty(); ++at) {  // "Next j, i"
        if (Text(at) == "," && open_.back() == ended) open_.pop_back();
      }
      line.level = int(open_.size());
      return;
    }
    const std::string opened = OpenedBy(first, last);
    line.opensBlock = !opened.empty();
    const auto routine =
        std::ranges::find_if(open_, [](const auto& word) { return HasWord(" function property sub ", word); });
    if (line.opensBlock && routine != open_.end() && DeclaresApart(line.text, language_)) {  // "End Sub" was forgotten
      open_.erase(routine, open_.end());
      line.level = int(open_.size());
    }
    if (line.opensBlock) open_.push_back(opened);
  }

  std::vector<std::string> open_;  // the words that begin the blocks; "case" is one in its "select"
};

}  // namespace

const LineSplitter SplitBasic = SplitBy<BasicReader>;
