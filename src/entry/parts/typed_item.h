// A title as it was typed becomes nodes in two steps: its statement gets the form of a node's line, and what it calls,
// assigns or lists gets nodes of its own.
#pragma once

#include <string>
#include <string_view>

#include "entry/words/entry_state.h"
#include "outline/next_line.h"
#include "outline/node_text.h"

struct TypedItem {
  std::string text;
  bool directiveLine = false;  // begins with a word such as "#include" or "case", whose rest is no name
};
// "x = 5" gives "x //  5", "while x > 0" gives "while // x > 0", "int a" gives "a // int". An assignment makes the
// choice an out node.
TypedItem NormalizeTypedItemText(std::string_view text, EntryState& choice, int language);

// "p = obj.find(1)" becomes the call's object, the call and the variable that takes its value; a list of parameters
// becomes the nodes below their function. The text is that of the node that the title names, which is returned.
Node* DeconstructTypedCall(LinePlace at, const NodeLine& call, EntryState choice);
