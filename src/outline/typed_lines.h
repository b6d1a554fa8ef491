// What was typed, line by line: it tells what the rows are when one of the lines turns out to be a slip.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "outline/tree.h"

struct LineAsTyped {
  std::string text;         // with the blanks before it
  TNodeKind kind = nkFunc;  // that was chosen with it, and the signs
  uint32_t signs = 0;
  int32_t out = 0;         // so many levels further out than where the line before leads; -1: below its row
  bool isPart = false;     // of a text that came at once, with the line before
  NodeRef row = {};        // over which it was typed; null: it was entered
  std::string over = {};   // what was typed over that since, and stands there by itself: a slip
  std::string parts = {};  // the rows of what it says below its own, as they were before the slip
  std::vector<std::string> former = {};  // what the line said before
};

// Lines that were typed one behind the other, the first one in a block behind a row. What stands beside that has a
// record of its own, which goes on with this one.
struct TypedLines {
  NodeRef block, before;
  std::string awaited;  // by the row before and by the blocks around, from inside, when that was typed
  bool goesOn = false;
  NodeRef next;  // behind which the next line is typed
  std::vector<LineAsTyped> lines;

  bool Cover(const Node* row) const;  // it stands among their rows
};
