// A source statement that is typed as a node: "x = 5", "while x > 0", "int a". Here it gets the form of a node's line,
// "x //  5", "while // x > 0", "a // int".
#pragma once

#include <cstddef>
#include <string>
#include <string_view>

#include "entry/entry_state.h"

struct TypedItem {
  std::string text;
  bool directiveLine = false;  // begins with a word such as "#include" or "case", whose rest is no name
};
// The word that a control statement begins with, where its condition follows without brackets: "if" of "if a > b",
// "case" of "case 5", "else if". 0: the text is none.
size_t SizeOfControlWord(std::string_view text, int language);
// An assignment makes the choice an out node.
TypedItem NormalizeTypedItemText(std::string_view text, EntryState& choice, int language);
