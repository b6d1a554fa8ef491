// One line of source becomes its row: in the notation that a person would use where there is one (statement_rows.h),
// and else as it stands.
#pragma once

#include "base/source_tokens.h"
#include "entry/lines/source_lines.h"
#include "entry/words/line_place.h"

// Makes the row of a line. It isn't for lines that only end a block, which have none.
Node* EnterRow(LinePlace at, const SourceLine& line);
// Whether it was typed without a ";" and the lines of a block can follow it: "class A", "A(int x)", "try".
bool MayOpenBlock(LinePlace at, const SourceLine& line);
// An element of a list without the comma behind it, which the list sets, but for one behind the last of them.
std::string WithoutListComma(const SourceLine& element, int language);

// Makes the parts of a line rows of their own, for users who want that. Returns the last; null: these wouldn't write
// what was typed. It stands in parts/converted_parts.cpp, which builds on the rows here.
Node* EnterParts(LinePlace at, const SourceLine& line, const SourceTokens& typed);

// Gives the row the signs that the user chose for it, beside those that its line says.
void GiveSigns(Node* row, uint32_t signs);
