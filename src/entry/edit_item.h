// An existing node in the node input dialog.
#pragma once

#include <string>

#include "entry/item_dialog.h"

EntryRequest RequestToEdit(Node* node);
