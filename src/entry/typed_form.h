// What a typed text is at its place: a title, source, or the end of a block. Whoever takes one asks here: the node
// input dialog, and a title that is edited in the tree. How a text reads anywhere, text_form.h tells.
#pragma once

#include <optional>
#include <string_view>

#include "entry/entry_state.h"
#include "entry/line_place.h"
#include "outline/node_text.h"

enum class EntryForm {
  Title,      // in the outline's own way: "show", "x (in) & // int", "if // a > b"
  Source,     // a line of source, which may be an empty one of a text
  EndOfBlock  // "}": it has no node of its own
};

// What a text is that becomes a new row. The state is what the user chose for the row. With takesRows it is to hold
// rows that are there already: then a name is that of their block, where it could be a call otherwise.
EntryForm FormOfNew(std::string_view typed, LinePlace at, const EntryState& state, bool takesRows = false);

// What a text is that was typed over a row. That was shown as a title, and is read back as one: its name can hold
// whatever it held. Another title is entered as a new one is, and only what can't be a title is source.
struct RetypedRow {
  EntryForm form = EntryForm::Title;
  std::optional<NodeLine>
      shown;  // the title that was shown, with its changed words: the name, and the text of the node
};
RetypedRow ReadRetyped(Node* node, std::string_view typed);
