// A line of source that is typed over a row changes that line, and no other.
#pragma once

#include <cstdint>
#include <string_view>

#include "outline/tree.h"

// The row becomes what it would be in a source in which only its line was changed. What stands in its block, behind
// that, and above the line stays, with the notes and signs of all that the line says again. The signs are those that
// the row is to have besides its line.
void CorrectRow(Node* row, std::string_view line, uint32_t signs, std::string_view note = {});

// The row takes the place of the old one, of which it keeps what it says again.
void TakePlaceOf(Node* old, Node* row);
