// What a typed text is: a title, source, or the end of a block. Whoever takes one asks here: the node input dialog, a
// title that is edited in the tree, a text that is pasted.
#pragma once

#include <string_view>

#include "entry/words/entry_state.h"
#include "entry/words/line_place.h"

enum class TypedForm {
  Title,       // in the outline's own way: "show", "x (in) & // int", "if // a > b"
  Name,        // names alone, "show", "int x", which can be a title or source: their place tells
  Source,      // a line of source, which may be an empty one of a text
  EndOfBlock,  // "}": it has no node of its own
  RowTitle,    // typed over a row: another title for it alone
  Argument,    // typed over what a routine takes or a call is given: another one, "long n", "x + 1"
  Shown        // typed over a row: what stood there, as a title or as its line of source
};
inline bool IsTitle(TypedForm form) { return form != TypedForm::Source && form != TypedForm::EndOfBlock; }

TypedForm FormOf(std::string_view text, int language);  // wherever it stands: title, name or source
// What a text is that becomes a new row. The state is what the user chose for the row. With takesRows it is to hold
// rows that are there already: then a name is that of their block, where it could be a call otherwise.
TypedForm FormOfNew(std::string_view typed, LinePlace at, const EntryState& state, bool takesRows = false);
// What a text is that was typed over a row, whose title the user saw as it is given.
TypedForm FormOfRetyped(std::string_view typed, Node* node, std::string_view shown);

// Of a copied text. Names, titles and outlines are no source: "setup", "main ()", "x (in) & // int".
bool HoldsSource(std::string_view lines, int language);
