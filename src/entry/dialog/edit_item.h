// What is typed over an existing node, in the node input dialog or in the node's place.
#pragma once

#include <string>

#include "entry/dialog/item_dialog.h"

EntryRequest RequestToEdit(Node* node);  // what the dialog shows of the node

// Takes a text that was typed over the node's title in the tree.
void EditInPlace(Document& document, Node* node, std::string typed);
