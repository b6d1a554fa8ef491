// Between a command that asks for a new node and the node input dialog.
#pragma once

#include "entry/enter_item.h"
#include "entry/item_dialog.h"

EntryRequest RequestFor(Node* selected, EntryMode mode, bool leaf);
// One of several copies: "%d" in its text becomes its number.
EnteredItem ItemOf(const EntryAnswer& answer, size_t number = 1, size_t count = 1);
