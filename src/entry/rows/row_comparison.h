// What rows write is compared with their source, piece by piece. Where they say something else, the smallest piece
// stays as it stands.
#pragma once

#include "entry/rows/text_rows.h"

// Compares the rows of the line, of all behind it, and, unless it is alone, of the piece that the line belongs to.
void CompareRows(TextRows& rows, size_t line, bool isAlone = false);
