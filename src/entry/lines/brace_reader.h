// Sources whose blocks stand in braces, as their lines. What their languages share is here: how a statement is followed
// to its end, and which blocks stand around it. What one of them adds overrides a question below, in a file of its own
// (c_lines.cpp, perl_lines.cpp, ...); words that differ are rows of brace_words.h.
#pragma once

#include <algorithm>
#include <map>
#include <optional>
#include <vector>

#include "base/modifiers.h"
#include "entry/lines/brace_words.h"
#include "entry/lines/token_reader.h"

class BraceReader : protected TokenReader {
 public:
  // The statement goes on over a line's end: neither line is one without the other.
  static bool GoesOn(std::string_view text, std::string_view behind);
  using TokenReader::TokenReader;
  std::vector<SourceLine> Run();

 protected:
  // What a block holds, or how far one without braces reaches.
  enum class Holds { Statements, Elements, Links, OneStatement, UpToLabel, UpToDirective };
  struct Block {
    Holds holds = Holds::Statements;
    size_t open = npos;   // its bracket
    size_t first = npos;  // the first token of its head
    bool isIf = false;    // "else" can go on with it
    bool isDo = false;
  };
  // A line whose end is looked for.
  struct Line {
    size_t first;      // token of the code
    size_t statement;  // where that begins: "})" ends what began with the line of the "({"
    size_t head;       // the last token of "if (x)", whose statement is a line of its own; npos for others
    Holds around;
    std::optional<size_t> block = {};  // the bracket whose lines stand below it, once it is known; npos: none
  };
  struct LineEnd {
    size_t last;                // token of the code
    bool lacksEndSign = false;  // these as SourceLine has them
    bool isChained = false;
    bool isKept = false;
  };
  enum class Bracket { IsPassed, IsEntered, EndsLine };

  // --- What a language can add: where a line ends. "next" is the token of the code behind "at".

  // Statements that end by a rule of their language alone.
  virtual std::optional<LineEnd> EndByOwnRule(size_t /*first*/) const { return std::nullopt; }
  virtual Bracket MeetBracket(Line& line, size_t open) const;  // what it does to the line that has no body there
  // Whether a line ends with this comma between two elements of a list.
  virtual bool EndsElement(const Line& line, size_t comma) const;
  // Whether a line that begins with "}" ends there, too: "} b;" and "}).then(" go on.
  virtual bool EndsWithBrace(size_t brace, size_t next) const;
  // Whether a statement is over where the source breaks its line, though no sign says so.
  virtual bool EndsWithLine(const Line& line, size_t at, size_t next) const {
    return isTyped_ && EndsTypedLine(line, at, next);
  }
  virtual bool EndsTypedLine(const Line& line, size_t at, size_t next) const;     // where a ";" may be missing
  virtual bool IsHeadOfRoutine(size_t first, size_t at, size_t /*next*/) const {  // "public static"
    while (first <= at && IsModifier(Text(first), language_)) first = Next(first);
    return first > at;
  }
  virtual bool IsMacro(size_t /*first*/, size_t /*last*/) const { return false; }      // "Q_OBJECT"
  virtual bool IsNote(size_t first) const { return HasWord(" @ # [ ", Text(first)); }  // "@Override", "#[Test]"
  bool HasLabels() const { return !Is(IsStyleSheetLanguage); }                         // "again:"

  // --- Whether a ";" belongs behind it that nobody wrote

  virtual bool LacksEndSign(const Line& line, size_t last) const;
  virtual bool NeedsNoSignBefore(size_t /*next*/) const { return false; }  // the last statement of a block
  virtual bool EndsType(size_t /*open*/) const { return false; }           // "class A {...}" needs one

  // --- What a "{" begins

  virtual bool OpensBody(size_t first, size_t brace) const;                          // of a routine, a type, a loop
  virtual bool DeclaresBody(size_t first, size_t brace) const;                       // of a routine or a type
  virtual bool OpensType(size_t /*first*/, size_t /*brace*/) const { return true; }  // of one that has lines
  virtual bool EndsRoutineHead(size_t brace) const {                                 // what stands before it does
    return Text(Before(brace)) == ")" || HasWord(words_.beforeBody, Text(Before(brace)));
  }
  virtual bool EndsWithBody(size_t first, size_t brace) const {  // "void f() {}", "int X { get; set; }"
    const size_t open = partner_[brace];
    return open != npos && open >= first && (IsEnum(open) || OpensBody(first, open));
  }
  virtual bool FillsValue(size_t /*brace*/) const { return false; }  // "Point{", "new int[] {"

  // --- What brackets hold

  // What the line does, as its first word says: "else" in "} else {", "foreach" in "await foreach (a in b)".
  size_t WordOf(size_t first) const;
  // The last token of "if (x)", "else" and "do", behind which their statement begins; npos for others.
  size_t EndOfHead(size_t first) const;
  bool HoldsValues(size_t bracket) const;  // of a list, and not the statements of a block
  bool IsEnum(size_t brace) const;
  bool DeclaresName(size_t word) const {  // "class A", "function f", "struct {", but not "record.add(a)"
    return IsDeclaringWord(Text(word), DeclaringLanguage()) && !HasWord(" . = ( ", Text(Next(word)));
  }
  bool IsType(size_t word) const { return IsTypeWord(Text(word), DeclaringLanguage()); }  // "struct"
  int DeclaringLanguage() const { return Is(IsCLanguage) ? int{kCPP} : language_; }       // a header may be for both
  bool IsLabelColon(size_t at) const;                                                     // "case 1: {"
  bool HoldsBlock(size_t open) const {  // statements over several lines stand among the brackets
    const auto isBlock = [&](size_t at) { return !HoldsValues(at) && partner_[at] != npos && BreaksWithin(at); };
    return AnyOf(open + 1, partner_[open], isBlock);
  }
  bool IsValue(size_t brace) const {  // it ends one: "x = function() {...}"
    const Block* const block = BlockOf(partner_[brace]);
    return block && (block->holds == Holds::Elements || !OpensBody(block->first, block->open));
  }

  // --- Where the line stands

  size_t BracketAround(size_t first, size_t at) const;  // the innermost one from the first token on, or npos
  // The block around the line that this bracket began, or null.
  const Block* BlockOf(size_t open) const {
    const auto block = std::ranges::find(blocks_, open, &Block::open);
    return open == npos || block == blocks_.end() ? nullptr : &*block;
  }
  const Block* BlockEndedBy(size_t first) const { return IsClosing(Text(first)) ? BlockOf(partner_[first]) : nullptr; }
  size_t FirstOfStatement(size_t first) const {
    const Block* const ended = BlockEndedBy(first);
    return ended ? ended->first : first;
  }
  Holds HoldsAround(size_t first) const;  // the kind of bracket that holds the line which begins there: a block, a list

  const BraceWords& words_ = *std::ranges::find_if(kBraceWords, [&](auto& each) { return each.languages(language_); });
  std::vector<Block> blocks_;  // around the line

 private:
  // --- Directives

  // An "#if" up to its "#endif" that holds a part of a statement.
  struct Part {
    size_t end = npos;                   // the last token of "#endif"
    size_t closes = npos, opens = npos;  // the brackets that it leaves, as one of its branches has them
    bool isWithin = false;               // it goes on with the code before it
    bool isOver = true;                  // nothing behind it belongs to the statement
  };
  struct Branches;
  const Part* PartIn(size_t first, size_t last) const {  // the first that begins there, or null
    const auto part = parts_.lower_bound(first);
    return part == parts_.end() || part->first > last ? nullptr : &part->second;
  }
  size_t EndOfDirective(size_t first) const;
  void FindParts();
  void EndBranches(std::vector<Branches>& groups, size_t end, std::vector<bool>& isCode);
  bool IsUnfinished(size_t last, size_t next) const;

  // --- Lines

  LineEnd EndOfLine(size_t first) const;
  int BracketsAround(size_t first) const;
  bool EndsLine(const Line& line, size_t at, size_t next) const;
  bool IsWithinSlip(size_t first, size_t at) const;
  bool IsInEnum() const {  // the line is a constant
    const auto list = std::ranges::find(blocks_.rbegin(), blocks_.rend(), Holds::Elements, &Block::holds);
    return list != blocks_.rend() && IsEnum(list->open);
  }
  bool IsMacroOfEnum(size_t first, size_t last) const {  // "COLORS(X)", which brings the commas of its constants
    return last != first && IsInEnum() && IsMacro(first, last);
  }
  bool EndsLabel(size_t first, size_t colon) const;
  bool EndsWithSign(size_t at) const;  // the statement that begins there
  bool BeginsWithGroup(size_t open) const;

  void NoteSpareBrackets();
  int Level() const { return int(blocks_.size()); }
  bool IsIn(Holds holds) const { return !blocks_.empty() && blocks_.back().holds == holds; }
  void Follow(SourceLine& line, size_t first, const LineEnd& end);
  void FollowDirective(SourceLine& line, size_t first);
  void FollowPart(SourceLine& line, size_t first, const Part& part);
  void FollowStatement(SourceLine& line, size_t first, size_t last);
  void FollowLabel(SourceLine& line, size_t first, size_t last);
  Block TakeBlock(size_t open);
  Block TakeEnded(SourceLine& line, size_t first);
  void EndStatement(size_t last, bool isIf);
  void KeepLayout(SourceLine& line) const;

  std::map<size_t, Part> parts_;  // by the "#" that each begins with
  std::vector<size_t> spare_;     // brackets of typed lines that close nothing
};
