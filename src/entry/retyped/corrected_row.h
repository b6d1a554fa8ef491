// A line of source that is typed over a row changes that line, and no other.
#pragma once

#include <cstdint>
#include <string_view>

#include "outline/tree.h"

// The row becomes what it would be in a source in which only its line was changed. What stands in its block, behind
// that, and above the line stays, with the notes and signs of all that the line says again. A block that the new line
// can't hold stands behind it, or in a remark where no statement may stand; it goes if the line says it again. The
// signs are those that the row is to have besides its line.
void CorrectRow(Node* row, std::string_view line, uint32_t signs, std::string_view note = {});

// "@Test ()" above the row, which this line says anew. Null: it says none.
Node* MarkSaidAgain(Node* row, std::string_view line);

// The old row gets the title, the text and the rows of the new one, which goes. What that says again keeps its notes.
void TakePlaceOf(Node* old, Node* made);
// What the row says again of an argument, a base or a value keeps its note and whatever else no line tells.
void KeepSaid(Node* old, Node* made);
