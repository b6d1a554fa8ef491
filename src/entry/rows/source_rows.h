// One line of source becomes its row: in the notation that a person would use where there is one (statement_rows.h),
// and else as it stands.
#pragma once

#include "base/source_tokens.h"
#include "entry/lines/source_lines.h"
#include "entry/words/line_place.h"

// Makes the row of a line. It isn't for lines that only end a block, which have none.
EnteredLine EnterRow(LinePlace at, const SourceLine& line);
EnteredLine KeepRow(LinePlace at, const SourceLine& line);  // the line as it stands
// Whether it was typed without a ";" and the lines of a block can follow it: "class A", "A(int x)", "try".
bool MayOpenBlock(LinePlace at, const SourceLine& line);
// An element of a list without the comma behind it, which the list sets, but for one behind the last of them.
std::string WithoutListComma(const SourceLine& element, int language);

// Makes the parts of a line rows of their own, for users who want that. No node: these wouldn't write what was typed.
// It stands in parts/converted_parts.cpp, which builds on the rows here.
EnteredLine EnterParts(LinePlace at, const SourceLine& line, const SourceTokens& typed);

// Gives the rows from first to last the signs that the user chose for them, beside those that their line says.
void GiveSigns(Node* first, Node* last, uint32_t signs);
