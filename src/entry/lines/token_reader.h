// The tokens of a source with what stands around each: its bracket's partner, the comments beside it, the line's end.
// Whoever splits a source into lines walks over them, and has the text of each line made here.
#pragma once

#include <string_view>
#include <vector>

#include "base/languages.h"
#include "base/source_scanner.h"
#include "base/text.h"
#include "entry/lines/source_lines.h"

class TokenReader {
 public:
  TokenReader(std::string_view source, int language, bool isTyped);
  virtual ~TokenReader() = default;

 protected:
  bool Is(LanguageSet languages) const { return languages(language_); }
  size_t Count() const { return tokens_.size(); }
  std::string_view Text(size_t at) const { return TextAt(source_, tokens_, at); }
  static bool IsOpening(std::string_view text) { return text == "(" || text == "[" || text == "{"; }
  static bool IsClosing(std::string_view text) { return text == ")" || text == "]" || text == "}"; }
  static bool IsSign(std::string_view text) {  // and no word; nothing at all is one, too
    return text.empty() || Contains("!\"#$%&'()*+,-./:;<=>?@[\\]^`{|}~", text.substr(0, 1));
  }

  bool IsComment(size_t at) const { return at < Count() && tokens_[at].isComment; }
  size_t Next(size_t at) const {  // token of the code
    for (++at; IsComment(at);) ++at;
    return at;
  }
  size_t Before(size_t at) const {  // likewise; npos: there is none
    for (--at; IsComment(at);) --at;
    return at;
  }
  // The last token of what begins there: a bracket with all that it holds, or the token alone.
  size_t EndOf(size_t at) const { return IsOpening(Text(at)) && partner_[at] != npos ? partner_[at] : at; }
  size_t Behind(size_t at) const { return Next(EndOf(at)); }

  // --- Lines of the source

  std::string_view Between(size_t from, size_t to) const {  // what stands behind one token and before the other
    return source_.substr(tokens_[from].end, tokens_[to].begin - tokens_[from].end);
  }
  bool BreaksBetween(size_t from, size_t to) const { return Contains(Between(from, to), "\n"); }
  bool BreaksWithin(size_t open) const { return BreaksBetween(open, partner_[open]); }  // a bracket that has an end
  std::string_view GapBehind(size_t at) const { return Between(at, at + 1); }
  bool EndsItsLine(size_t at) const { return at + 1 >= Count() || Contains(GapBehind(at), "\n"); }
  bool BeginsItsLine(size_t at) const { return at == 0 || EndsItsLine(at - 1); }
  size_t WithComments(size_t at) const {  // the last of those that end its line; the token itself where code follows
    size_t last = at;
    while (!EndsItsLine(last) && IsComment(last + 1)) ++last;
    return EndsItsLine(last) ? last : at;
  }
  bool IsLastOfLine(size_t at) const { return EndsItsLine(WithComments(at)); }  // of the code
  bool IsContinued(size_t at) const { return at + 1 < Count() && Contains(GapBehind(at), "\\"); }
  bool IsDirective(size_t at) const { return Text(at) == "#" && Is(IsCOrCppLanguage) && BeginsItsLine(at); }

  template <class Fits>
  static bool AnyOf(size_t from, size_t end, Fits fits) {  // tokens up to the end
    while (from < end && !fits(from)) ++from;
    return from < end;
  }
  template <class Fits>
  bool AnyBefore(size_t at, std::string_view ends, Fits fits) const {  // tokens back to one of these
    while (at-- > 0 && !HasWord(ends, Text(at))) {
      if (fits(at)) return true;
    }
    return false;
  }
  bool IsOpen(size_t first, size_t last) const {  // a quoted text or a comment among them goes on behind the source
    return AnyOf(first, last + 1, [&](size_t at) { return tokens_[at].isOpen; });
  }
  void MatchBrackets(const std::vector<bool>& isCode);  // those of some tokens alone

  // Whether a line's end ends a statement there, which needs a ";" where more stands on its line, or keeps its break.
  virtual bool LacksSignBehind(size_t /*at*/) const { return false; }
  virtual bool NeedsBreakBehind(size_t /*at*/) const { return false; }
  // A line of these tokens. Line breaks stay only where they say something.
  SourceLine LineOf(size_t first, size_t last) const;

  const std::string_view source_;
  const int language_;
  const bool isTyped_;
  const std::vector<SourceToken> tokens_;
  std::vector<size_t> partner_;  // of each bracket; npos: it has none

 private:
  bool NeedsItsLines(size_t first, size_t last) const;
  std::string InOneLine(size_t first, size_t last) const;
  std::vector<std::string> RemarksBefore(size_t brace) const;
};

// Sources that are read from line to line, each behind what those before it said.
class LineReader : protected TokenReader {
 public:
  using TokenReader::TokenReader;
  std::vector<SourceLine> Run();

 protected:
  std::string Word(size_t at) const { return LowerCase(Text(at)); }  // where "END" says the same as "end"
  virtual size_t EndOfLine(size_t first) = 0;                        // comments may follow it
  virtual int LevelOf(size_t first) const = 0;
  virtual void Follow(SourceLine& line, size_t first, size_t last) = 0;  // which ends with this token of the code

  std::vector<SourceLine> lines_;
};
