// What rows write is compared with their source, piece by piece. Where they say something else, the smallest piece
// stays as it stands.
#pragma once

#include <string>

#include "entry/rows/text_rows.h"

// The last text that was found right. A line that is typed behind it is compared alone, so that long ones don't become
// slow.
struct RightText {
  std::string written, source;
};

// Compares the rows of the line, of all behind it, and of the piece that the line belongs to.
void CompareRows(TextRows& rows, size_t line, RightText& right);
