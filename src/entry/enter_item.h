// What was typed into the node input dialog becomes nodes.
#pragma once

#include <string_view>
#include <vector>

#include "entry/entry_state.h"
#include "entry/item_choice.h"

struct EnteredItem {
  std::string text;
  ItemChoice choice;
  std::vector<HistoryEntry> parameters;  // declarations of the parameters that the text names
  bool mayReplace = false;               // the anchor is edited: it may only need another title
};

// Beside or below the anchor, which must have a parent for a place beside it. The node of the item itself, which stands
// behind those of its value.
Node* EnterItem(Place place, Node* anchor, const EnteredItem& item);
