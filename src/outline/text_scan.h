// Scanning of declaration and statement text as nodes hold it; lines as they were typed: entry/words/scan.h. In
// heads a double blank separates a type (before it) from a name or value (behind it). Quoted text is passed over; in
// Lisp and in words an apostrophe quotes nothing, nor do the inches of a screen.
#pragma once

#include <array>
#include <string>
#include <string_view>
#include <vector>

#include "base/languages.h"

// Whether a place lies in quotes. Those of one kind hold the other as a letter: '"', "it's".
class Quotes {
 public:
  explicit Quotes(std::string_view text, int language = kNone)
      : text_(text), areWords_(IsTextLanguage(language)), apostrophes_(language != kLisp && !areWords_) {}
  bool IsOpen() const { return open_ != '\0'; }
  bool Pass(size_t at);  // from place to place; true for a quote that opens or closes

 private:
  std::string_view text_;
  bool areWords_, apostrophes_;
  size_t escaped_ = std::string_view::npos;
  char open_ = '\0';
};

// Stops at each character that stands outside quotes and, if wanted, outside brackets. A quote or bracket that opens
// at the top level counts itself.
class TopLevelScan {
 public:
  enum Nesting { kQuotes, kStatements, kBrackets };  // in statements "<" and ">" compare
  TopLevelScan(std::string_view text, int language, Nesting nesting = kBrackets)
      : text_(text), quotes_(text, language), nesting_(nesting) {}

  bool Next();  // false behind the last one
  size_t At() const { return at_; }
  char operator*() const { return text_[at_]; }
  void Skip(size_t count) { next_ += count; }

  bool countsSquareBrackets = true;
  bool escapesBrackets = false;  // a bracket behind a backslash is none

 private:
  void Nest(size_t at);

  std::string_view text_;
  size_t at_ = 0, next_ = 0;
  Quotes quotes_;
  Nesting nesting_;
  std::array<int, 4> depth_ = {};  // ( { [ <
  int open_ = 0;                   // their sum
};

// What closes the bracket at this place; npos: nothing does.
size_t FindClosing(std::string_view text, size_t open);
size_t BehindBracket(std::string_view text, size_t open);    // behind that; the text's end for an open one
size_t FindBracketAround(std::string_view text, size_t at);  // the innermost one that is open there, or npos

// The first place of the token outside quotes, and outside brackets if wanted. Only Lisp makes a difference.
size_t PosOutsideQuotes(std::string_view token, std::string_view text, int language = kNone,
                        TopLevelScan::Nesting nesting = TopLevelScan::kQuotes);
inline size_t PosCharOutsideQuotes(char token, std::string_view text) { return PosOutsideQuotes({&token, 1}, text); }
inline size_t PosDoubleSpaceOutsideQuotes(std::string_view text) { return PosOutsideQuotes("  ", text); }
// The first blank outside quotes and brackets.
size_t PosTopLevelSpace(std::string_view text, int language);
std::vector<std::string> SplitAtCommas(std::string_view list);  // "Map<K, V>" and "f(a, b)" are one item each
// The first "+=", ">>" and the like; quotes don't matter.
size_t PosCompoundAssign(std::string_view text);

struct TypeAndName {
  std::string head, tail;
  bool found = false;  // the text had a double blank
};
// The head with a blank behind it where the name can follow at once: always with addSpace, but not behind " *" and
// " &"; else where the text asks for one. The tail keeps a blank where it asks for one and none was added so, and
// always with keepBlank.
TypeAndName SplitTypeAndName(std::string_view text, int language, bool addSpace = false, bool keepBlank = false);
TypeAndName SplitAtDoubleSpace(std::string_view text);

// Whether a blank belongs between this text and what follows it, or what stands before it.
bool NeedsSpaceAfter(std::string_view text, int language);
bool NeedsSpaceBefore(std::string_view text, int language);

std::string DotToUnderscore(std::string_view text);
std::string UnderscoreFirstBlank(std::string_view text);
std::string CollapseSpaces(std::string_view text);
std::string PluralOf(std::string_view word);
std::string StripTrailingCrlfMarker(std::string_view text);  // " CRLF" at the end, when it is the only one
bool HasBalancedBrackets(std::string_view text);             // as many "[" as "]"

// Blanks that bring a line of this width to the next multiple of two indentation units; 0 for an empty unit.
size_t GetPadToIndentStop(size_t width, std::string_view indentUnit);
