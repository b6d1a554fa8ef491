// Python has no sign for the end of a block: the columns of its lines tell what they belong to, also where a program
// comes in pieces.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/text_fields.h"
#include "entry/lines/source_lines.h"

// What a piece of a program leaves open.
struct PythonBlocks {
  std::vector<int> heads;          // the columns of those around the next line, from outside
  std::vector<std::string> words;  // that the last line of each level begins with
  int column = 0;                  // of the last line
  bool opensBlock = false;
};

inline int WidthOf(std::string_view blanks) { return int(ExpandTabs(blanks).size()); }  // in columns

// The lines of a piece that is pasted within so many blocks, which its levels count, too. Where these are not those
// that the last piece left open, nobody knows their columns, and the lines of the piece have to tell them.
std::vector<SourceLine> SplitPiece(std::string_view piece, int language, size_t depth, PythonBlocks& blocks);

// What stands before a line that is typed behind the source, in the block that is open there.
std::string BlanksBehind(std::string_view source, int language);
