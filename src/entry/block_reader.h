// What the brackets of a source in braces hold: the statements of a block, the elements of a list, a value. Answered by
// what stands around them, so that any bracket can be asked at any time.
#pragma once

#include <string_view>

#include "entry/directive_reader.h"

class BlockReader : public DirectiveReader {
 protected:
  using DirectiveReader::DirectiveReader;
  static constexpr size_t npos = std::string_view::npos;
  static constexpr std::string_view kTypeWords = " class enum interface struct trait union ";

  // "if (x)", "else" and "do", without what belongs to them: its last token, or nothing.
  size_t EndOfHead(size_t first) const;
  size_t Before(size_t at) const;  // the token of the code; npos: there is none
  // The values of a list, and not the statements of a block.
  bool HoldsValues(size_t brace) const;
  // "= Point{" and "return std::map<int, int>{"
  bool FillsValue(size_t type) const;
  bool IsLabelColon(size_t at) const;  // "case 1: {"
  bool IsEnum(size_t brace) const;
  bool CreatesObject(size_t brace) const;  // "new Point() { X = 1 }", "new int[] { 1 }"
  // Statements over several lines stand among the brackets.
  bool HoldsBlock(size_t open) const;
  // "[[nodiscard]]" and "template <class T>"
  size_t BehindPrefix(size_t first) const;
  // "int f() { return 1; }" on one line holds statements all the same; "x => { return 1; }" is a value.
  bool OpensBody(size_t first, size_t brace) const;
  // The items among the brackets that hold statements, or values over several lines.
  int CountBlocks(size_t open, bool mayHoldValues) const;
  // A statement of JavaScript can hold several functions, objects and lists. Its lines stand below it from the largest
  // of them, or all of them as the items of one list; npos: it has one line.
  size_t BlockOfStatement(size_t first, bool isItem, size_t end) const;
  // "const {a, b} = c", "import {a} from 'b'", and what is given to "f(a = {}) {".
  bool NamesParts(size_t open) const;
  bool IsRoutine(size_t first) const;  // of PHP, which has a name
  // "load().then(a => {...}).catch(b => {...})": where the calls begin that have rows of their own; npos: it has one.
  size_t FirstLink(size_t first) const;
  // "eval {...} or do {...};" over several lines, where "or" has a row of its own
  bool IsAttempt(size_t first, size_t brace) const;
  // "eval {...} || do {...};" is one statement with two blocks, and no row has both; npos for others.
  size_t EndOfAttempt(size_t first) const;
  // Where a line's end can end a statement: neither line is one without the other.
  static bool GoesOn(std::string_view text, std::string_view behind);
};
