// One statement of source becomes one row, in the notation that a person would use: "id = next();" is
// "id (out) //   next()", "show(id);" is "show () // id", "if (a > b) {" is "if () // a > b".
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/source_tokens.h"
#include "entry/line_place.h"
#include "outline/tree.h"

struct StatementRow {
  std::string title, text;
  std::vector<StatementRow> below = {};  // what a routine takes
};
// Those that could say the statement, or the head of a block, in its language: the most natural first. What only ends
// it, opens its block or remarks on it may stand behind it.
std::vector<StatementRow> StatementRows(std::string_view statement, int language);

// The first of them that writes what was typed, with its comment as the row's note; null where none does. The tokens
// are those of the statement: "if (a) {  // note", "} else {".
Node* CreateStatementRow(LinePlace at, std::string_view statement, const SourceTokens& typed, int language);

// "if (x == 1)" and the like.
struct ControlHead {
  std::string word, condition, typed;
};
ControlHead ControlHeadOf(std::string_view statement, int language);  // without a word for others
