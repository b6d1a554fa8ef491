// What a typed text is. Who takes one asks here: the node input dialog, and a title that is edited in its place.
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

// Of a text that is to become a new row there. The state says what the user chose for it. A name is that of a block
// when rows that are there already are to stand in it, and may be called else.
EntryForm FormOfNew(std::string_view typed, LinePlace at, const EntryState& state, bool takesRows = false);

// A row is shown as a title, and is read back as one: its name can hold whatever it held. Another title is entered as a
// new one is, and only what can't be a title is source.
struct RetypedRow {
  EntryForm form = EntryForm::Title;
  std::optional<NodeLine>
      shown;  // the title that was shown, with its changed words: the name, and the text of the node
};
RetypedRow ReadRetyped(Node* node, std::string_view typed);
