// What was typed into the node input dialog becomes nodes.
#pragma once

#include <string_view>
#include <vector>

#include "base/keywords.h"
#include "entry/conversion/convert_line.h"
#include "entry/entry_state.h"
#include "entry/item_choice.h"
#include "entry/line_place.h"

struct EnteredItem {
  std::string text;
  ItemChoice choice;
  std::vector<HistoryEntry> parameters;  // declarations of the parameters that the text names
  bool mayReplace = false;               // the anchor is edited: it may only need another title
  std::string keptBody = {};             // of its text, unless another one was typed
  std::string statement = {};            // the source that the text was made of
};

// Beside or below the anchor, which must have a parent for a place beside it. The node of the item itself, which stands
// behind those of its value.
Node* EnterItem(Place place, Node* anchor, const EnteredItem& item);

// The item and what the typed line holds beside it: what takes its value, further statements, those of its block.
// Returns the node that the line is about. Lines of source come through source_line_entry.h.
EnteredLine EnterLine(LinePlace at, const EnteredItem& item, const ConvertedLine& line);
EnteredLine EnterLine(LinePlace at, const ConvertedLine& line);
