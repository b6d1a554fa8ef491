#include "entry/brace_lines.h"

#include <algorithm>
#include <utility>

#include "base/languages.h"
#include "base/text.h"
#include "entry/token_reader.h"

namespace {

using SourceLines = std::vector<SourceLine>;
constexpr size_t npos = std::string_view::npos;

class BraceReader : TokenReader {
 public:
  using TokenReader::TokenReader;

  SourceLines Run() {
    for (size_t first = 0; first < Count();) {
      size_t last = EndOfLine(first);
      const size_t code = last;
      last = WithComments(last);
      while (last + 1 < Count() && tokens_[last + 1].isHereText) ++last;  // that the line announces
      lines_.push_back(LineOf(first, last));
      FollowBlocks(first, code);
      JoinTable(code, last);
      first = last + 1;
    }
    return std::move(lines_);
  }

 private:
  struct Block {
    bool isSingle = false;  // the one statement of a head without braces
    bool isIf = false;      // "else" can go on with it
  };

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
      while (last + 1 < Count() && (!EndsItsLine(last) || IsContinued(last))) {
        if (IsComment(last + 1) && !IsContinued(last + 1)) break;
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
    if (Is(IsJavaScriptLanguage)) return !GoesOn(text, behind);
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

  // "int a[] = {" and hundreds of rows are one node in the end. Entered one by one, each row would be read together
  // with all before it.
  void JoinTable(size_t code, size_t last) {
    constexpr LanguageSet kLanguages = IsCOrCppLanguage | IsJavaLanguage;
    constexpr size_t kLong = 2000;  // shorter ones can have a node that says more
    if (table_.end == npos && Text(code) == "{" && code > 0 && Text(code - 1) == "=" && Is(kLanguages))
      table_ = {lines_.size() - 1, partner_[code]};
    if (table_.end == npos || table_.end > last) return;
    const auto begin = lines_.begin() + static_cast<ptrdiff_t>(std::exchange(table_, {}).line);
    size_t size = 0;
    for (auto line = begin; line != lines_.end(); ++line) size += line->text.size() + 1;
    const SourceLine& end = lines_.back();
    const std::string text = TextOfLines(source_, begin->begin, end.end, language_);
    if (size <= kLong || Contains(text, ";\n")) return;
    *begin = {.text = text, .begin = begin->begin, .end = end.end, .endsBlocks = end.endsBlocks};
    lines_.erase(begin + 1, lines_.end());
  }

  struct Table {
    size_t line = 0, end = npos;  // its first line, its last bracket
  } table_;
  std::vector<size_t> open_;  // brackets around the line
  std::vector<Block> blocks_;
  SourceLines lines_;
};

}  // namespace

std::vector<SourceLine> SplitAtBraces(std::string_view source, int language) {
  return BraceReader(source, language).Run();
}
