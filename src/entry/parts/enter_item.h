// What was typed into the node input dialog becomes nodes.
#pragma once

#include <string>
#include <string_view>

#include "entry/words/entry_state.h"
#include "entry/words/line_place.h"
#include "outline/node_text.h"

struct EnteredItem {
  std::string text;
  EntryState choice;
  std::string keptBody = {};  // the note that an edited node had, which it keeps unless another one was typed
};

// Whether a title begins a statement, whichever kind the user chose: "return // x", but not "x // return".
bool NamesStatement(const NodeLine& line, int language);

// Makes the nodes of an item beside or below the anchor, which must have a parent for a place beside it. Returns the
// node of the item itself, which stands behind those of its value.
Node* EnterItem(LinePlace at, const EnteredItem& item);

// A line that isn't source is a row as it stands: one of a text, an attribute of a document type. Lines of source come
// through source_line_entry.h.
EnteredLine EnterPlainLine(LinePlace at, std::string_view line);
