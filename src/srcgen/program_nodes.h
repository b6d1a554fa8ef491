// Nodes that a program can't do without: the libraries that it uses, its main function.
#pragma once

#include <string_view>

#include "outline/document.h"

// Inserts a node of this name for each library of the language that is used and not yet named. Part files that belong
// to the document count too. Tells whether there were any.
bool InsertLibraryNodes(Document& document, std::string_view nodeName, std::string_view language);

// The main function of the language, with the arguments it has there. The selected node is the anchor.
Node* InsertMainNode(Place place, Node* anchor);
