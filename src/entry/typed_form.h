// What a typed text is at its place: a title, source, or the end of a block. Whoever takes one asks here: the node
// input dialog, and a title that is edited in the tree. How a text reads anywhere, text_form.h tells.
#pragma once

#include <string_view>

#include "entry/entry_state.h"
#include "entry/line_place.h"

enum class EntryForm {
  Title,      // in the outline's own way: "show", "x (in) & // int", "if // a > b"
  Source,     // a line of source, which may be an empty one of a text
  EndOfBlock  // "}": it has no node of its own
};

// What a text is that becomes a new row. The state is what the user chose for the row. With takesRows it is to hold
// rows that are there already: then a name is that of their block, where it could be a call otherwise.
EntryForm FormOfNew(std::string_view typed, LinePlace at, const EntryState& state, bool takesRows = false);

// What a text is that was typed over a row, whose title the user saw as it is given. A title changes the row alone.
enum class RetypedForm {
  Shown,      // what stood there, as a title or as its line of source
  Title,      // another title for the row
  Names,      // "b", "b, c", "if a > b": a title that the node input dialog takes as it takes a new one
  Source,     // a line of source
  EndOfBlock  // "}"
};
RetypedForm FormOfRetyped(std::string_view typed, Node* node, std::string_view shown);
