// What a typed text is: a title, source, or the end of a block. Whoever takes one asks here: the node input dialog, a
// title that is edited in the tree, a text that is pasted.
#pragma once

#include <string_view>

#include "entry/words/entry_state.h"
#include "entry/words/line_place.h"
#include "entry/words/text_form.h"

// What a text is that becomes a new row. The state is what the user chose for the row. With takesRows it is to hold
// rows that are there already: then a name is that of their block, where it could be a call otherwise.
TypedForm FormOfNew(std::string_view typed, LinePlace at, const EntryState& state, bool takesRows = false);
// What a text is that was typed over a row, whose title the user saw as it is given.
TypedForm FormOfRetyped(std::string_view typed, Node* node, std::string_view shown);

// Whether a line that is typed over a part of the head of a routine or a type says all of that head: "template <int N>"
// over "T (in) =".
bool SaysHeadAround(std::string_view line, const Node* part);

// Of a copied text. Names, titles and outlines are no source: "setup", "main ()", "x (in) & // int".
bool HoldsSource(std::string_view lines, int language);
