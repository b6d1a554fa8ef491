// Between a command that asks for a new node and the node input dialog.
#pragma once

#include "entry/dialog/item_dialog.h"

EntryRequest RequestFor(Node* selected, EntryMode mode, bool leaf);
