// What was typed for a new row becomes rows at its place, whatever it is: a title, a line of source, an end of a block.
#pragma once

#include "entry/parts/enter_item.h"
#include "entry/typed/typed_form.h"

struct TypedText {
  TypedForm form = TypedForm::Title;
  EnteredItem item;         // the text and what the buttons say; of source, the signs that its line doesn't say
  bool holdsLines = false;  // some were pasted: a title has their marks for line breaks, and not as words
};

// Where it stands that is typed for a place beside or below the selected row. A title that is to stand below a
// statement describes that; a text has nothing below it.
LinePlace PlaceOfTyped(const TypedText& typed, LinePlace at, Place where, Node* selected);
EnteredLine EnterTyped(const TypedText& typed, LinePlace at);

// The empty row that stands alone in the block where another one is to come, or null. It goes once that is there.
Node* SpareRowAt(LinePlace at);
void DropSpareRow(Node* row);
