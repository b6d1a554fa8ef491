// What is typed over an existing node, in the node input dialog or in the node's place.
#pragma once

#include <string>

#include "outline/document.h"

// Takes a text that was typed over the node's title in the tree.
void EditInPlace(Document& document, Node* node, std::string typed);
