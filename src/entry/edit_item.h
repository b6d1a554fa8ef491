// What is typed over an existing node, in the node input dialog or in the node's place.
#pragma once

#include <string>

#include "entry/dialog/item_dialog.h"

EntryRequest RequestToEdit(Node* node);

// A title was changed as the tree shows it.
void EditInPlace(Document& document, Node* node, const std::string& typed);
