#include "entry/script_lines.h"

#include <algorithm>
#include <utility>

#include "base/languages.h"
#include "base/source_tokens.h"
#include "base/text.h"
#include "entry/token_reader.h"

namespace {

using SourceLines = std::vector<SourceLine>;
constexpr size_t npos = std::string_view::npos;

class ScriptReader : TokenReader {
 public:
  using TokenReader::TokenReader;

  SourceLines Run() {
    for (size_t first = 0; first < Count();) {
      const size_t last = EndOfLine(first);
      lines_.push_back(LineOf(first, last));
      columns_.push_back(ColumnOf(first));
      if (Is(IsRubyLanguage) || IsBasicLanguage(language_)) FollowWords(first, last);
      first = last + 1;
    }
    if (Is(IsPythonLanguage)) CountBlocks();
    return std::move(lines_);
  }

 private:
  // "create table t (" and its columns are lines of their own, any other statement goes on to its ";".
  size_t EndOfQuery(size_t first) {
    const bool isTable = EqualsNoCase(Text(first), "create") && EqualsNoCase(Text(Next(first)), "table");
    for (size_t at = first; at < Count(); at = Next(at)) {
      const std::string_view text = Text(at);
      if (text == ";" || (text == "," && inTable_) || Next(at) >= Count()) return at;
      if (inTable_ && Text(Next(at)) == ")") return inTable_ = false, at;
      if (text != "(" || partner_[at] == npos) continue;
      if (isTable && !IsOneLine(at)) return inTable_ = true, at;
      at = partner_[at];
      if (inTable_ && Text(Next(at)) == ")") return inTable_ = false, at;
    }
    return Count() - 1;
  }
  bool IsOneLine(size_t open) const { return !BreaksBetween(tokens_[open].end, tokens_[partner_[open]].begin); }

  size_t EndOfLine(size_t first) {
    if (IsComment(first) && EndsItsLine(first)) return first;
    if (language_ == kSQL) return WithComments(EndOfQuery(first));
    for (size_t at = first;; ++at) {
      if (at >= Count()) return Count() - 1;
      const bool isGroup = IsOpening(Text(at)) && !IsComment(at) && partner_[at] != npos && !HoldsLines(at);
      if (isGroup) at = partner_[at];
      if (EndsItsLine(at) && !GoesOn(at)) return at;
    }
  }
  bool GoesOn(size_t at) const {
    size_t code = at;
    while (code > 0 && IsComment(code)) --code;
    const std::string_view text = Text(code), behind = Text(Next(at));
    if (at + 1 < Count() && Contains(source_.substr(tokens_[at].end, tokens_[at + 1].begin - tokens_[at].end), "\\\n"))
      return true;
    if (IsBasicLanguage(language_)) return text == "_" || text.ends_with(" _");
    // The text that "<<END" announces begins with the next line.
    if (Contains(Text(at + 1), "\n") && BeginsHereText(at + 1)) return true;
    if (!Is(IsRubyLanguage) || IsComment(at)) return false;
    if (code > 0 && HasWord(" . : def ", Text(code - 1)) && text != ",") return false;  // "def ==", "a.==", ":=="
    if (code > 1 && Text(code - 2) == "alias") return false;                            // "alias / +"
    constexpr std::string_view kOpen = " && || + - * / = , . and or not == ? << += ||= => ";
    return HasWord(kOpen, text) || behind == "." || behind == "&.";
  }
  bool BeginsHereText(size_t at) const {
    return !Is(IsPythonLanguage) && tokens_[at].begin > 0 && source_[tokens_[at].begin - 1] == '\n' && !IsComment(at) &&
           !Contains("\"'`%/", Text(at).substr(0, 1));
  }
  // Statements among the brackets: "a.each { |x|" and "f(b do".
  bool HoldsLines(size_t open) const {
    if (!Is(IsRubyLanguage) || IsOneLine(open)) return false;
    if (Text(open) == "{" && (Text(Next(open)) == "|" || IsBlock(open))) return true;
    for (size_t at = open + 1; at < partner_[open]; ++at) {
      if (HasWord(" do def if unless case while begin ", Text(at)) || (Text(at) == "{" && Text(Next(at)) == "|"))
        return true;
    }
    return false;
  }
  bool IsBlock(size_t open) const {
    if (open == 0) return false;
    const std::string_view before = Text(open - 1);
    if (HasWord(" = ( [ , => : { return || += ", before)) return false;
    return Text(Next(open)) != ":" && Text(Next(Next(open))) != ":" && Text(Next(Next(open))) != "=>";
  }

  size_t ColumnOf(size_t at) const {
    const size_t begin = tokens_[at].begin, start = begin == 0 ? 0 : source_.rfind('\n', begin - 1) + 1;
    size_t column = 0;
    for (const char c : source_.substr(start, begin - start)) column = c == '\t' ? column / 8 * 8 + 8 : column + 1;
    return column;
  }
  // A comment belongs to the line behind it, wherever it stands.
  void CountBlocks() {
    for (size_t at = lines_.size(); at-- > 1;) {
      if (lines_[at - 1].text.starts_with('#') && columns_[at - 1] < columns_[at]) columns_[at - 1] = columns_[at];
    }
    std::vector<size_t> open;
    columns_.push_back(0);
    for (size_t at = 0; at < lines_.size(); ++at) {
      if (at + 1 < lines_.size() && columns_[at + 1] > columns_[at] && !lines_[at].text.starts_with('#')) {
        lines_[at].opensBlock = true;
        open.push_back(columns_[at]);
      }
      for (; !open.empty() && open.back() >= columns_[at + 1]; open.pop_back()) ++lines_[at].endsBlocks;
    }
  }

  // --- Blocks between words

  struct WordBlock {
    std::string word;
    bool isInner = false;  // "when" ends with its "case", "rescue" with the method that it stands in
  };

  // How many blocks the line leaves open.
  int CountOpenWords(size_t first, size_t last) const {
    constexpr std::string_view kBasic =
        " class do enum for function if interface module namespace property select structure sub try type while with ";
    constexpr std::string_view kAccess = " friend overrides private protected public shared static ";
    if (IsBasicLanguage(language_)) {
      while (HasWord(kAccess, LowerCase(Text(first)))) first = Next(first);
      const std::string word = LowerCase(Text(first));
      size_t code = last;
      while (code > first && IsComment(code)) --code;
      return HasWord(kBasic, word) && (word != "if" || EqualsNoCase(Text(code), "then"));
    }
    std::vector<std::string> code;
    for (size_t at = first; at <= last; at = Next(at)) code.emplace_back(Text(at));
    return CountOpenRubyBlocks(code);
  }

  void FollowWords(size_t first, size_t last) {
    if (IsComment(first)) return;
    SourceLine& line = lines_.back();
    const std::string word = LowerCase(Text(first));
    constexpr std::string_view kBetween = " case catch else elseif elsif ensure finally in rescue when ";
    constexpr std::string_view kEndedBy = " catch else elseif elsif ensure finally if rescue try unless when begin ";
    const bool isBetween = HasWord(kBetween, word) && (word != "case" || !Is(IsRubyLanguage));
    if (isBetween && !words_.empty()) {
      const std::string& open = words_.back().word;
      const bool isLabel = HasWord(" case in when ", word);
      const bool ends = isLabel ? HasWord(" in when ", open) || (open == "case" && IsBasicLanguage(language_))
                                : HasWord(kEndedBy, open) || words_.back().isInner;
      const bool isInner = ends ? words_.back().isInner : true;
      if (ends) {
        words_.pop_back();
        if (lines_.size() > 1) ++lines_[lines_.size() - 2].endsBlocks;
      }
      words_.push_back({word, isInner});
      line.opensBlock = true;
      return;
    }
    const bool isEnd = IsBasicLanguage(language_) && HasWord(" end loop next wend ", word) && first != last;
    int open =
        isEnd || (IsBasicLanguage(language_) && HasWord(" loop next wend ", word)) ? -1 : CountOpenWords(first, last);
    if (open > 0) {
      words_.push_back({word});
      line.opensBlock = true;
    }
    for (; open < 0 && !words_.empty(); ++open) {
      for (; words_.back().isInner && words_.size() > 1; words_.pop_back()) ++line.endsBlocks;
      words_.pop_back();
      ++line.endsBlocks;
    }
  }

  SourceLines lines_;
  std::vector<size_t> columns_;
  std::vector<WordBlock> words_;
  bool inTable_ = false;
};

}  // namespace

std::vector<SourceLine> SplitAtLineEnds(std::string_view source, int language) {
  return ScriptReader(source, language).Run();
}
