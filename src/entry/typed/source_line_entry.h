// The one way from a typed line of source to rows, for whoever takes one: the node input dialog, a plain Enter. A line
// changes the row that it goes on with, and no other; it stands where the selected row says.
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "entry/lines/python_lines.h"
#include "entry/rows/source_reader.h"
#include "entry/words/line_place.h"

// Makes the rows of a typed line, which may also end a block or go on with it: "}", "} else {", "});", "end". So may
// several lines at once. The new rows get the signs that the user chose for them where their line doesn't say them.
EnteredLine EnterSourceLine(LinePlace at, std::string_view typed, uint32_t chosenSigns = 0);
// Several lines at once, which can end blocks that are being typed and open others.
EnteredLine EnterNextLines(LinePlace at, std::string_view source, uint32_t chosenSigns = 0);
// Lines of Python, and each head with the colon that nobody typed.
std::string WithColons(std::string_view piece, LinePlace at);
// The user chose where the next lines stand: what the blanks before the last ones said of their blocks is over.
void StandWhereChosen();
// Makes the head of a block that is to hold nodes which are there already; its line may come without its brace.
Node* EnterHeadOfBlock(LinePlace at, std::string_view typed, uint32_t chosenSigns = 0);

// The statement that was typed last.
const SourceReader& LastTyped();
// The one that a line ended before it went on: "}}" with its first "}".
const SourceReader& LastEnded();

// In which columns the heads stand that the last piece of Python left open.
struct PythonColumns {
  std::vector<NodeRef> heads;  // from outside
  PythonBlocks blocks;
  NodeRef last;  // the row that was typed last with its blanks

  bool Know(LinePlace at) const;
  PythonBlocks Around(LinePlace at) const;  // what is known there; nothing where that is another place
};

// What the next line goes on with. Who types into another outline has one for that, and exchanges them meanwhile.
struct TypingState {
  SourceReader statement, whole;  // that was typed last, and that ended in a line which said more
  PythonColumns columns;
  NodeRef ended;  // the block that the last line has ended

  void Exchange();
  // What was typed there has become rows here: the next line stands behind them as it would there.
  void GoOnWith(const std::function<Node*(const Node*)>& rowHere) const;
};

// A name that was typed alone became this row. The next line can show that it is the beginning of a statement: "$list"
// above "->add(5);".
void MayGoOnWithName(Node* row, std::string_view typed);
// The user adds this line below the row. Without a ";" it is meant as a row and not as a line of a text: the "if (a)"
// above it, typed without a brace, holds as many rows as there will be, and not just one statement.
void ExpectRowsBelow(Node* row, std::string_view line);
// The row was made of the line in another way: typing goes on behind it as behind that.
void AwaitAsBehind(Node* row, std::string_view line);
// The row holds the beginning of a statement, as it was typed: whatever is typed next to it goes on with that.
bool IsUnfinished(Node* row);
// The statement or the text that was typed before this place goes on with the line, whatever that looks like.
bool GoesOnWithTyped(LinePlace at, std::string_view line);
