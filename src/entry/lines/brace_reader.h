// Sources whose blocks stand in braces, as their lines. What their languages share is here: how a statement is followed
// to its end, and which blocks stand around it. What one of them adds overrides a question below, in a file of its own
// (c_lines.cpp, perl_lines.cpp, ...); words that differ are rows of brace_words.h.
#pragma once

#include <optional>
#include <vector>

#include "entry/lines/brace_words.h"
#include "entry/lines/directive_reader.h"

class BraceReader : protected DirectiveReader {
 public:
  BraceReader(std::string_view source, int language, bool isTyped);
  virtual ~BraceReader() = default;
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
  struct LineEnd {
    size_t last;                // token of the code
    bool lacksEndSign = false;  // as SourceLine has them
    bool isChained = false;
    bool isKept = false;
    bool isWhole = false;  // its brackets open and end no block
  };
  // A line whose end is looked for.
  struct Line {
    size_t first;      // token of the code
    size_t statement;  // where that begins: "})" ends what began with the line of the "({"
    size_t head;       // its last token, of "if (x)" without what belongs to it; or npos
    Holds around;
    std::optional<size_t> block = {};  // the bracket of the lines below it, once somebody asked for it; npos: none
  };
  enum class Bracket { IsPassed, IsEntered, EndsLine };

  // --- What a language can add

  // Statements that end by rules of their own.
  virtual std::optional<LineEnd> EndOfSpecial(size_t /*first*/) const { return std::nullopt; }
  virtual Bracket MeetBracket(Line& line, size_t open, bool isOutside) const;
  // How many brackets around a line that begins with one stay open: "f(a, function() {", "}, 10);".
  virtual int BracketsAround(size_t /*first*/) const { return 0; }
  virtual bool OpensBody(size_t first, size_t brace) const;     // of a routine, a type, a loop
  virtual bool DeclaresBody(size_t first, size_t brace) const;  // of one that has a name
  virtual bool OpensType(size_t /*first*/, size_t /*brace*/) const { return true; }
  virtual bool EndsRoutineHead(size_t brace) const;
  virtual bool FillsValue(size_t /*brace*/) const { return false; }  // "Point{", "new int[] {"
  virtual bool EndsWithBody(size_t first, size_t brace) const;       // "void f() {}", "int X { get; set; }"
  virtual bool EndsType(size_t /*open*/) const { return false; }     // "class A {...}", where a ";" belongs behind it
  // "} names;": where a type declares something, too.
  virtual bool MayNameBehind(size_t /*open*/) const { return false; }
  virtual bool EndsWithBrace(size_t at, size_t next) const;
  virtual bool EndsElement(const Line& line, size_t comma) const;
  // A line's end ends the statement, though no sign says so.
  virtual bool EndsWithLine(const Line& line, size_t at, size_t next) const;
  virtual bool EndsTypedLine(const Line& line, size_t at, size_t next) const;
  // "public static" above "void f() {".
  virtual bool IsHeadOfRoutine(size_t first, size_t at, size_t next) const;
  virtual bool LacksEndSign(const Line& line, size_t at, bool isOptional = false) const;
  virtual bool NeedsNoSignBefore(size_t /*brace*/) const { return false; }
  virtual bool IsNote(size_t first) const;                                       // "@Override", "#[Test]"
  virtual bool IsMacro(size_t /*first*/, size_t /*at*/) const { return false; }  // a line without ";"
  virtual bool HasLabels() const { return true; }

  // --- What brackets hold

  // Of "if (x)", "else" and "do", without what belongs to them, the last token; npos for others.
  size_t EndOfHead(size_t first) const;
  bool HoldsValues(size_t bracket) const;  // of a list, and not the statements of a block
  bool IsEnum(size_t brace) const;
  bool IsLabelColon(size_t at) const;      // "case 1: {"
  bool CreatesObject(size_t brace) const;  // "new Point() { X = 1 }", "new int[] { 1 }"
  bool HoldsBlock(size_t open) const;      // statements over several lines stand among the brackets
  bool IsValue(size_t brace) const;        // it ends one: "x = function() {...}"

  // --- Where the line stands

  // The last block that the bracket began, or null.
  const Block* BlockOf(size_t open) const;
  size_t FirstOfStatement(size_t first) const;
  Holds HoldsAround(size_t first) const;
  // The statement goes on over a line's end: neither line is one without the other.
  static bool GoesOn(std::string_view text, std::string_view behind);

  const bool isTyped_;
  const BraceWords& words_;
  std::vector<Block> blocks_;  // around the line

 private:
  size_t BehindRemarkOnBranch(size_t first) const;
  void AddRemark(size_t from, size_t to);
  LineEnd EndOfLine(size_t first) const;
  std::optional<LineEnd> EndBefore(const Line& line, size_t at, size_t next) const;
  bool EndsLine(const Line& line, size_t at, size_t next) const;
  bool EndsLabel(size_t first, size_t colon) const;

  int Level() const { return int(blocks_.size()); }
  void Follow(size_t first, const LineEnd& end);
  void FollowDirective(size_t first);
  void FollowPart(size_t first, const Part& part);
  void FollowStatement(size_t first, size_t last);
  bool FollowLabel(size_t first, size_t last);
  Block TakeBlock(size_t open);
  Block TakeEnded(size_t first);
  void EndConstants(size_t first);
  void EndLabel();
  void EndLinks(size_t last);
  void EndStatement(size_t last, bool isIf);
  void KeepLayout(SourceLine& line) const;
  bool HoldsSteps(std::string_view whole) const;

  std::vector<SourceLine> lines_;
};
