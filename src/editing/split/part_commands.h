// The commands on part files: their nodes come into a tree, a node refers to them, or another copy of the program shows
// them.
#pragma once

#include <string>
#include <vector>

#include "outline/document.h"

// Puts the nodes of a part file at a place; the topmost of them. Empty when the file could not be read or holds none.
std::vector<Node*> InsertPartFile(Place place, Node* anchor, const std::string& file);

// Opens a part of the document in the place of the document.
void OpenPartInTree(Document& document, const std::string& file);
