// Ruby, whose blocks stand between words: "do" and "end".
#include <algorithm>

#include "base/block_words.h"
#include "base/modifiers.h"
#include "base/source_tokens.h"
#include "entry/lines/readers.h"
#include "entry/lines/token_reader.h"

namespace {

class RubyReader : public LineReader {
  using LineReader::LineReader;

  enum class Role : uint8_t { None, OpensValue, OpensBlock, Ends };
  struct Pair {
    Role role = Role::None;
    size_t partner = npos;
    bool isForgotten = false;  // what stands around it ends before it does
  };

  // --- What belongs together: "(" and ")", "do" and "end"

  // "{ a: 1 }" and no block
  bool HoldsValues(size_t brace) const {
    const size_t before = Before(brace);
    const std::string_view second = Text(Next(Next(brace)));
    const bool beginsStatement = before == npos || EndsItsLine(before);
    constexpr std::string_view kBefore = " = ( [ , => : { | || && ? ! + += ||= &&= << return puts ; do then else ";
    return beginsStatement || HasWord(kBefore, Text(before)) || second == ":" || second == "=>";
  }

  std::vector<Pair> FindPairs() const {
    std::vector<Pair> pairs(Count());
    std::vector<size_t> open, places;
    std::vector<std::string> code;
    for (size_t at = 0; at < Count(); ++at) {
      if (!IsComment(at)) code.emplace_back(Text(at)), places.push_back(at);
      if (at + 1 < Count() && (!EndsItsLine(at) || GoesOn(at))) continue;
      const std::vector<int> blocks = RubyBlocksOf(code);
      for (size_t i = 0; i < code.size(); ++i) Take(pairs, places[i], blocks[i], open);
      code.clear(), places.clear();
    }
    return pairs;
  }

  void Take(std::vector<Pair>& pairs, size_t at, int step, std::vector<size_t>& open) const {
    const std::string_view text = Text(at);
    const bool isBracket = text == "(" || text == "[";
    if (step > 0 || isBracket) {
      const bool isValue = isBracket || (text == "{" && HoldsValues(at));
      pairs[at].role = isValue ? Role::OpensValue : Role::OpensBlock;
      return open.push_back(at);
    }
    if (step == 0 && text != ")" && text != "]") return;
    const std::string_view opener = text == ")" ? "(" : text == "]" ? "[" : text == "}" ? "{" : "";
    pairs[at].role = Role::Ends;
    size_t count = open.size();
    for (; count > 0; --count) {
      const std::string_view begun = Text(open[count - 1]);
      const bool isWord = !IsOpening(begun);
      if (opener.empty() ? isWord : begun == opener) break;
      if (isWord) return;  // a bracket too many
    }
    if (count == 0) return;
    for (; open.size() > count; open.pop_back()) pairs[open.back()].isForgotten = true;
    pairs[at].partner = open.back();
    pairs[open.back()].partner = at;
    open.pop_back();
  }

  // --- Lines

  // The statement goes on with the next line.
  bool GoesOn(size_t at) const {
    constexpr std::string_view kOpen =
        " && || + - * / = , . and or not == != < > <= >= ? : << += -= ||= => if unless until while ";
    const std::string_view text = Text(at), behind = Text(Next(at));
    const bool isAboveText = at + 1 < Count() && tokens_[at + 1].isHereText;
    if (IsContinued(at) || isAboveText || behind == "." || behind == "&.") return true;
    if (HasWord(" . : def ", Text(at - 1)) && text != ",") return false;  // "def ==", "a.==", ":=="
    if (Text(at - 2) == "alias") return false;                            // "alias / +"
    return HasWord(kOpen, text);
  }
  // Comments may stand between a line and the "." that goes on with it.
  bool EndsStatement(size_t at) const {
    size_t code = at;
    while (code > 0 && IsComment(code)) --code;
    return EndsItsLine(at) && !GoesOn(at) && !GoesOn(code);
  }
  // "(a = f(b)" above "a) == 0": neither line goes on with the other, and a blank between them wouldn't say the same.
  // The calls of a chain, "list." above "sort", keep their lines, too.
  bool NeedsBreakBehind(size_t at) const override {
    const std::string_view text = Text(at), end = text.substr(text.size() - 1);
    const bool endsValue = !IsSign(end) || Contains("\"')]}.", end);
    return endsValue && EndsItsLine(at) && !IsComment(at) && !IsClosing(Text(Next(at))) && (text == "." || !GoesOn(at));
  }
  // The last token of what "do |x|" or "{ |x|" says before its block.
  size_t EndOfVariables(size_t open) const {
    if (Text(Next(open)) != "|" || !HasWord(" do { ", Text(open))) return open;
    size_t at = Next(Next(open));
    while (at < Count() && Text(at) != "|") at = Next(at);
    return at;
  }

  size_t EndOfLine(size_t first) override {
    if (HasWord(" else ensure ", Text(first)) && !EndsItsLine(first))
      return Text(Next(first)) == ";" ? Next(first) : first;
    size_t head = npos;  // where the block begins that the line opens
    for (size_t at = first; at + 1 < Count(); ++at) {
      if (tokens_[at].isOpen && isTyped_) break;  // "<<END", and its text is still to come
      const Pair& pair = pairs_[at];
      const bool hasEnd = pair.partner != npos;
      if (pair.role == Role::OpensValue && (hasEnd ? isTyped_ && IsOpen(at, pair.partner) : !pair.isForgotten)) break;
      if (pair.role == Role::OpensBlock && (!hasEnd || BreaksBetween(at, pair.partner)))
        head = EndOfVariables(at);
      else if (pair.role != Role::Ends && hasEnd)
        at = pair.partner;
      const std::string_view text = Text(at);
      if (at == head && HasWord(" do { | begin ", text) && !EndsItsLine(at)) return at;
      if (text == ";" || (text == "then" && head != npos) || EndsStatement(at)) return at;
      const size_t next = Next(at), begin = next < Count() ? pairs_[next].partner : npos;
      const bool endsValue = Contains(")]", Text(next)) || (begin != npos && pairs_[begin].role == Role::OpensValue);
      if (next < Count() && pairs_[next].role == Role::Ends && !endsValue) return at;
    }
    return Count() - 1;
  }

  // --- Blocks

  struct Block {
    size_t head = npos;     // its first word; npos: it began before this source
    std::string_view word;  // that, or the branch that this source begins with
    int level = 0;          // of the line that it begins in
    bool isInner = false;   // its branches stand further in: "when" below "case", "rescue" below "def"
  };
  int LevelOf(size_t) const override { return open_.empty() ? 0 : open_.back().level + 1 + open_.back().isInner; }

  bool IsBranch(std::string_view word) const {
    if (open_.empty()) return false;
    const std::string_view head = open_.back().word;
    const bool holdsRescue = HasWord(" begin do ", head) || IsDeclaringWord(head, language_);
    return GoesOnWith(word, head == "case" ? "when" : holdsRescue ? "rescue" : head, language_);
  }

  void Follow(SourceLine& line, size_t first, size_t last) override {
    // What goes on with a block around this text opens one here.
    const bool isOfOuter = isTyped_ && first == 0 && IsBranchWord(Text(first), language_);
    if (isOfOuter) open_.push_back({npos, Text(first)});
    if (pairs_[first].role == Role::Ends) {
      EndBlock(line, pairs_[first].partner);
    } else if (isOfOuter || IsBranch(Text(first))) {
      Block& block = open_.back();
      block.isInner = block.head != npos && !HasWord(" begin if unless ", block.word);
      line.level = block.level + block.isInner;
      line.opensBlock = true;
    }
    OpenBlocks(line, first, last);
    if (isTyped_ || !line.opensBlock || !HasWord(" in when ", Text(first))) return;
    // A remark above "when" stands beside that, and not in the block before it.
    for (size_t at = lines_.size() - 1; at-- > 0 && TokensOf(lines_[at].text, language_).code.empty();)
      lines_[at].level = line.level;
  }

  void EndBlock(SourceLine& line, size_t head) {
    const auto block = std::ranges::find(open_, head, &Block::head);
    line.endsBlock = open_.empty() || block != open_.end();
    line.isKept = !line.endsBlock;
    if (open_.empty()) line.level = -1;  // of the block around this source
    if (block != open_.end()) line.level = block->level;
    open_.erase(block, open_.end());
  }

  void OpenBlocks(SourceLine& line, size_t first, size_t last) {
    for (size_t at = first; at <= last; ++at) {
      const Pair& pair = pairs_[at];
      if (pair.partner <= last) {
        at = std::max(at, pair.partner);
      } else if (pair.role == Role::OpensBlock) {
        open_.push_back({at, Text(at), line.level});
        line.opensBlock = true;
      }
    }
  }

  const std::vector<Pair> pairs_ = FindPairs();
  std::vector<Block> open_;
};

}  // namespace

const LineSplitter SplitRuby = SplitBy<RubyReader>;
