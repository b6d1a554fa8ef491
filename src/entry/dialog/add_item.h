// What a command that needs a new node asks the node input dialog for.
#pragma once

#include "entry/dialog/item_dialog.h"

// A new node beside, below or above the selected one.
EntryRequest RequestFor(Node* selected, EntryMode mode, bool leaf);
