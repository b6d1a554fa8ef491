#include "entry/source_lines.h"

#include <algorithm>
#include <utility>

#include "base/languages.h"
#include "base/source_scanner.h"
#include "base/source_tokens.h"
#include "base/text.h"
#include "entry/element_lines.h"

namespace {

using SourceLines = std::vector<SourceLine>;
constexpr size_t npos = std::string_view::npos;

// The tokens of a text with what they stand for, and the lines that are made of them.
class TokenReader {
 public:
  TokenReader(std::string_view source, int language)
      : source_(source), language_(language), tokens_(ScanSource(source, language)), partner_(tokens_.size(), npos) {
    std::vector<size_t> open;
    for (size_t at = 0; at < tokens_.size(); ++at) {
      if (tokens_[at].isComment) continue;
      const std::string_view text = Text(at);
      if (IsOpening(text)) open.push_back(at);
      if (!IsClosing(text) || open.empty()) continue;
      partner_[at] = open.back();
      partner_[open.back()] = at;
      open.pop_back();
    }
  }

 protected:
  bool Is(LanguageSet languages) const { return languages(language_); }
  size_t Count() const { return tokens_.size(); }
  std::string_view Text(size_t at) const {
    return at < Count() ? source_.substr(tokens_[at].begin, tokens_[at].end - tokens_[at].begin) : std::string_view();
  }
  static bool IsOpening(std::string_view text) { return text == "(" || text == "[" || text == "{"; }
  static bool IsClosing(std::string_view text) { return text == ")" || text == "]" || text == "}"; }
  bool IsComment(size_t at) const { return at < Count() && tokens_[at].isComment; }
  bool BreaksBetween(size_t from, size_t to) const {  // the line, somewhere from one token's end to another's start
    return Contains(source_.substr(from, to - from), "\n");
  }
  bool EndsItsLine(size_t at) const {
    return at + 1 >= Count() || BreaksBetween(tokens_[at].end, tokens_[at + 1].begin);
  }
  bool BeginsItsLine(size_t at) const { return at == 0 || EndsItsLine(at - 1); }
  size_t Next(size_t at) const {  // the next token of the code
    for (++at; IsComment(at);) ++at;
    return at;
  }
  // Where the code goes on behind this token with a new line.
  bool IsLastOfLine(size_t at) const {
    while (!EndsItsLine(at) && IsComment(at + 1)) ++at;
    return EndsItsLine(at);
  }
  size_t WithComments(size_t at) const {  // those at the line's end
    size_t last = at;
    while (!EndsItsLine(last) && IsComment(last + 1)) ++last;
    return EndsItsLine(last) ? last : at;
  }

  SourceLine LineOf(size_t first, size_t last) const {
    SourceLine line{.begin = tokens_[first].begin, .end = tokens_[last].end};
    const std::string_view whole = source_.substr(line.begin, line.end - line.begin);
    if (!Contains(whole, "\n")) {
      line.text = whole;
      return line;
    }
    if (first == last && IsComment(first) && whole.starts_with("/*") && !whole.starts_with("/**")) {
      line.text = CommentInOneLine(whole);
      return line;
    }
    std::string comment;
    int comments = 0;
    for (size_t at = first; at <= last; ++at) {
      const bool isLong = Contains(Text(at), "\n"), isInside = IsComment(at) && at > first && at < last;
      comments += isInside && EndsItsLine(at);
      if (isLong || comments > 1) {  // each line break says something
        line.text = TextOfLines(source_, line.begin, line.end);
        return line;
      }
    }
    for (size_t at = first; at <= last; ++at) {
      if (IsComment(at) && at > first && at < last && EndsItsLine(at)) {  // it would take the next lines with it
        comment = " " + std::string(Text(at));
        continue;
      }
      if (at > first) line.text += Gap(tokens_[at - 1].end, tokens_[at].begin);
      line.text += Text(at);
    }
    line.text += comment;
    return line;
  }

  const std::string_view source_;
  const int language_;
  const std::vector<SourceToken> tokens_;
  std::vector<size_t> partner_;  // of each bracket

 private:
  std::string_view Gap(size_t from, size_t to) const {
    const std::string_view gap = source_.substr(from, to - from);
    return Contains(gap, "\n") ? " " : gap;
  }
  static std::string CommentInOneLine(std::string_view comment) {
    std::string text;
    for (const std::string& line : Lines(comment)) {
      std::string_view rest = Trim(line);
      if (!text.empty() && rest.starts_with('*') && rest != "*/") rest = TrimLeft(rest.substr(1));
      if (text.empty() && (rest == "/*" || rest == "/**")) {
        text = "/* ";  // its text begins with the next line
        continue;
      }
      text.append(text.empty() || text == "/* " ? "" : kLineMark).append(rest);
    }
    return text;
  }
};

// --- Blocks in braces

constexpr LanguageSet kEndsWithSemicolon =
    IsCOrCppLanguage | IsJavaLanguage | IsPhpLanguage | IsPerlLanguage | IsStyleSheetLanguage | LanguageSet::Of(kLSL);

class BraceReader : TokenReader {
 public:
  using TokenReader::TokenReader;

  SourceLines Run() {
    for (size_t first = 0; first < Count();) {
      size_t last = EndOfLine(first);
      const size_t code = last;
      last = WithComments(last);
      lines_.push_back(LineOf(first, last));
      FollowBlocks(first, code);
      first = last + 1;
    }
    return std::move(lines_);
  }

 private:
  struct Block {
    bool isSingle = false;  // the one statement of a head without braces
    bool isIf = false;      // "else" can go on with it
  };

  bool IsDirective(size_t at) const { return Text(at) == "#" && Is(IsCOrCppLanguage) && BeginsItsLine(at); }

  // "if (x)", "else" and "do", without what belongs to them: its last token, or nothing.
  size_t EndOfHead(size_t first) const {
    while (Text(first) == "}") first = Next(first);
    if (Is(IsPerlLanguage | IsStyleSheetLanguage)) return npos;
    std::string_view word = Text(first);
    if (word == "else" && Text(Next(first)) == "if") first = Next(first), word = "if";
    if (word == "else" || word == "do") return first;
    if (!HasWord(" elseif for foreach if lock switch synchronized using while ", word)) return npos;
    const size_t open =
        Text(Next(first)) == "constexpr" || Text(Next(first)) == "await" ? Next(Next(first)) : Next(first);
    return Text(open) == "(" ? partner_[open] : npos;
  }

  // The values of a list, and not the statements of a block.
  bool HoldsValues(size_t brace) const {
    if (brace == npos) return false;
    if (Text(brace) != "{") return true;
    size_t before = brace;
    while (before > 0 && tokens_[before - 1].isComment) --before;
    if (before == 0) return false;
    constexpr std::string_view kBefore = " = ( [ , : => return ? ";
    if (HasWord(kBefore, Text(before - 1))) return !(Text(before - 1) == "=>" && !Is(IsPerlLanguage | IsPhpLanguage));
    if (Text(before - 1) == "{") return HoldsValues(before - 1);
    for (size_t at = before; at-- > 0 && !HasWord(" ; { } ) ", Text(at));) {
      if (Text(at) == "enum") return true;
    }
    return false;
  }

  bool HoldsBlock(size_t open) const {  // that goes over several lines
    for (size_t at = open + 1; at < partner_[open]; ++at) {
      if (Text(at) == "{" && partner_[at] != npos && BreaksBetween(tokens_[at].end, tokens_[partner_[at]].begin))
        return true;
    }
    return false;
  }

  size_t EndOfLine(size_t first) {
    if (IsComment(first)) {
      size_t last = first;
      while (IsComment(last) && !EndsItsLine(last)) ++last;
      if (IsComment(last)) return last;
      first = last;  // "/* one */ int a;"
    }
    if (IsDirective(first)) {
      size_t last = first;
      while (!EndsItsLine(last) || Contains(source_.substr(tokens_[last].end, 2), "\\")) {
        if (last + 1 >= Count() || IsComment(last + 1)) break;
        ++last;
      }
      return last;
    }
    const size_t head = EndOfHead(first);
    for (size_t at = first;; at = Next(at)) {
      if (at >= Count()) return Count() - 1;
      const std::string_view text = Text(at);
      const bool isClosing = IsClosing(text);
      if (IsOpening(text)) {
        const size_t close = partner_[at];
        const bool isOneLine = close != npos && !BreaksBetween(tokens_[at].end, tokens_[close].begin);
        if (close != npos && (isOneLine || (text != "{" && !HoldsBlock(at)))) {
          at = close;
        } else {
          open_.push_back(at);
          if (text == "{") return at;
          continue;
        }
      } else if (isClosing && !open_.empty()) {
        open_.pop_back();
      }
      const size_t next = Next(at);
      if (next >= Count()) return at;
      if (IsDirective(next)) return at;
      if (at == head && Text(next) != "{" && Text(next) != ";") return at;
      if (EndsLine(first, at, next)) return at;
    }
  }

  bool EndsLine(size_t first, size_t at, size_t next) const {
    const std::string_view text = Text(at), behind = Text(next);
    const size_t inside = open_.empty() ? npos : open_.back();
    const bool isLast = IsLastOfLine(at);
    if (inside != npos && Text(inside) != "{") return text == "," && isLast && Text(inside) == "[";
    if (behind == "}") return true;
    if (text == ";") return true;
    const bool isValues = HoldsValues(inside);
    if (text == "," && isLast && isValues) return true;
    if (text == ":" && !isValues && !Is(IsStyleSheetLanguage)) {
      const std::string_view word = Text(first);
      if (HasWord(" case default ", word)) return behind != "{" || isLast;
      if (at == Next(first) && isLast) return true;  // "public:", "again:"
      if (at == Next(Next(first)) && isLast && HasWord(" slots ", Text(Next(first)))) return true;
    }
    if (text == "}" && first == at) {
      constexpr std::string_view kGoesOn = " ; , ) ] . ( else elsif elseif catch finally while ";
      return isLast || (Is(IsPerlLanguage | IsStyleSheetLanguage) && !HasWord(kGoesOn, behind));
    }
    if (!isLast) return false;
    if (text == "}" && partner_[at] >= first && partner_[at] != npos && !isValues && behind != ";" && behind != "," &&
        !GoesOn(text, behind)) {
      return true;  // "void f() { a(); }"
    }
    if (behind == "{") return isValues;
    if (!Is(kEndsWithSemicolon)) return !GoesOn(text, behind);
    if (Text(first) == "@" && Is(IsJavaLanguage)) {  // "@Override"
      const size_t name = EndOfName(Next(first));
      return at == name || (Text(Next(name)) == "(" && partner_[Next(name)] == at);
    }
    if (Text(first) == "[" && language_ == kCS) return partner_[first] == at;
    if (Text(first) == "#[" || (Text(first) == "#" && Is(IsPhpLanguage))) return text == "]";
    // "Q_OBJECT" and "TEST(a)" have no ";".
    const bool isMacro = Is(IsCOrCppLanguage) && !IsSign(Text(first)) && text == ")" && partner_[at] == Next(first) &&
                         UpperCase(Text(first)) == Text(first) && !IsSign(behind);
    return isMacro;
  }

  size_t EndOfName(size_t at) const {
    while (Text(Next(at)) == ".") at = Next(Next(at));
    return at;
  }
  static bool IsSign(std::string_view text) {
    return text.empty() || Contains("!\"#$%&'()*+,-./:;<=>?@[\\]^`{|}~", text.substr(0, 1));
  }
  // Where a line's end can end a statement: neither line is one without the other.
  static bool GoesOn(std::string_view text, std::string_view behind) {
    constexpr std::string_view kBehind =
        " ? : . ?. && || \?\?  + - * / % , = == === != !== < > <= >= | & ^ ) ] instanceof in extends => ";
    constexpr std::string_view kOpen =
        " ? : . && || + - * / % , = == === != !== < > <= >= | & ^ => ( [ += -= new typeof in instanceof extends ! ";
    return HasWord(kBehind, behind) || HasWord(kOpen, text);
  }

  // A statement ends the heads without braces that it belongs to.
  void FollowBlocks(size_t first, size_t last) {
    SourceLine& line = lines_.back();
    if (IsComment(first) && IsComment(last)) return;
    while (IsComment(first)) first = Next(first);
    if (IsDirective(first)) return;
    bool endsStatement = true, isIf = false;
    for (size_t at = first; at <= last; at = Next(at)) {
      if (Text(at) == "}" && (partner_[at] == npos || partner_[at] < first)) {
        while (!blocks_.empty() && blocks_.back().isSingle) blocks_.pop_back();
        if (!blocks_.empty()) isIf = blocks_.back().isIf, blocks_.pop_back();
      } else {
        break;
      }
    }
    const size_t head = EndOfHead(first);
    const bool isLabel = Text(last) == ":";
    size_t word = first;
    while (Text(word) == "}") word = Next(word);
    const bool isIfHead = head != npos && (Text(word) == "if" || Text(word) == "elseif" || Text(head) == ")") &&
                          (Text(word) == "if" || Text(word) == "elseif" || Text(word) == "else");
    if (Text(last) == "{") {
      for (size_t at = first; at <= last; at = Next(at)) {
        if (Text(at) == "{" && (partner_[at] == npos || partner_[at] > last)) blocks_.push_back({false, isIfHead});
      }
      endsStatement = false;
    } else if (head == last) {
      line.opensBlock = true;
      blocks_.push_back({true, isIfHead});
      endsStatement = false;
    } else if (isLabel) {
      endsStatement = false;
    } else if (head != npos) {
      isIf = isIfHead;  // "if (x) { a(); }"
    }
    if (!endsStatement) return;
    const bool hasElse = HasWord(" else elseif ", Text(Next(last)));
    while (!blocks_.empty() && blocks_.back().isSingle && !(hasElse && isIf)) {
      isIf = blocks_.back().isIf;
      blocks_.pop_back();
      ++line.endsBlocks;
    }
  }

  std::vector<size_t> open_;  // brackets around the line
  std::vector<Block> blocks_;
  SourceLines lines_;
};

// --- Statements that end with their line

class LineReader : TokenReader {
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

std::string TextOfLines(std::string_view source, size_t begin, size_t end) {
  const size_t start = begin == 0 ? 0 : source.rfind('\n', begin - 1) + 1;
  const std::string_view indentation = source.substr(start, begin - start), text = source.substr(begin, end - begin);
  if (!Trim(indentation).empty()) return std::string(text);
  return ReplaceAll(text, "\n" + std::string(indentation), "\n");
}

std::vector<SourceLine> SplitIntoLines(std::string_view source, int language) {
  if (IsMarkupLanguage(language)) return SplitIntoElements(source, language);
  constexpr LanguageSet kHasBraces = kEndsWithSemicolon | IsJavaScriptLanguage;
  if (kHasBraces(language)) return BraceReader(source, language).Run();
  return LineReader(source, language).Run();
}
