// The tokens of a source with what they stand for, and the lines that are made of them: for those who read whole
// sources (source_lines.cpp).
#pragma once

#include <algorithm>
#include <string>
#include <string_view>
#include <vector>

#include "base/languages.h"
#include "base/source_scanner.h"
#include "base/text.h"
#include "entry/source_lines.h"

class TokenReader {
 public:
  TokenReader(std::string_view source, int language);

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
  bool IsDirective(size_t at) const { return Text(at) == "#" && Is(IsCOrCppLanguage) && BeginsItsLine(at); }
  bool IsContinued(size_t at) const {  // by a "\\" behind it
    return at + 1 < Count() && Contains(source_.substr(tokens_[at].end, tokens_[at + 1].begin - tokens_[at].end), "\\");
  }
  size_t Next(size_t at) const {  // the next token of the code
    for (++at; IsComment(at);) ++at;
    return at;
  }
  // Whether the code goes on with a new line behind this token.
  bool IsLastOfLine(size_t at) const {
    while (!EndsItsLine(at) && IsComment(at + 1)) ++at;
    return EndsItsLine(at);
  }
  size_t WithComments(size_t at) const {  // those at the line's end
    size_t last = at;
    while (!EndsItsLine(last) && IsComment(last + 1)) ++last;
    return EndsItsLine(last) ? last : at;
  }

  void MatchBrackets(const std::vector<bool>& isCode);  // those of some tokens alone
  bool IsOpen(size_t first, size_t last) const {        // a text of these tokens is still to come
    return std::any_of(tokens_.begin() + ptrdiff_t(first), tokens_.begin() + ptrdiff_t(last) + 1,
                       [](const SourceToken& token) { return token.isOpen; });
  }
  bool EndsRubyStatement(size_t at) const;
  size_t FirstRemarkBefore(size_t brace) const;
  SourceLine LineOf(size_t first, size_t last) const;

  const std::string_view source_;
  const int language_;
  const std::vector<SourceToken> tokens_;
  std::vector<size_t> partner_;  // of each bracket
};
