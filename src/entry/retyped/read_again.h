// A line that is typed over a row takes the place of the line that the row came of (outline/typed_lines.h), and what
// was typed behind that is read again.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "outline/typed_lines.h"

// What is typed over a row.
struct Retyped {
  std::string_view line;
  uint32_t signs = 0;
  bool isTitle = false;  // it looks like one: a name alone is another one for the row, unless its line was one
  bool isName = false;   // it is one, with which the line begins: others have to come out otherwise, "Else" over "Esle"
  bool dropsNote = false;  // it takes the place of the row's note as well

  // The line that was typed before, with this one in its place; empty: it says something else.
  std::string Over(const LineAsTyped& former, const Node* row) const;
};

// Makes the rows those of the lines with this one in place of that of the row; all that come out as they were stay.
// False, with nothing changed: nobody knows its line, or the new one is a slip that would take in what stands behind
// it.
bool ReadAgain(Node* row, const Retyped& retyped);
// What was typed over the row is remembered, and no slip that was read by itself.
bool KnowsLineOver(const Node* row);
// The rows are there again that were there before that slip, and so is their line.
void TakeBackLine(const Node* row, std::string_view slip = {});
