// One line of source becomes its row: in the notation that a person would use where there is one (statement_rows.h), and
// else as it stands.
#pragma once

#include "entry/line_place.h"
#include "entry/lines/source_lines.h"

// A head gets no end yet. Of a line that only ends a block there is no row.
EnteredLine EnterRow(LinePlace at, const SourceLine& line);
EnteredLine KeepRow(LinePlace at, const SourceLine& line);  // as it stands

// The user chose signs for the nodes from first to last that their line doesn't say.
void GiveSigns(Node* first, Node* last, uint32_t signs);
