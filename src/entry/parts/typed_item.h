// A source statement that is typed as a node: "x = 5", "while x > 0", "int a". Here it gets the form of a node's line,
// "x //  5", "while // x > 0", "a // int".
#pragma once

#include <string>
#include <string_view>

#include "entry/words/entry_state.h"

struct TypedItem {
  std::string text;
  bool directiveLine = false;  // begins with a word such as "#include" or "case", whose rest is no name
};
// An assignment makes the choice an out node.
TypedItem NormalizeTypedItemText(std::string_view text, EntryState& choice, int language);
