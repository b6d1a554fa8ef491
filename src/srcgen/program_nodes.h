// Nodes that a program can't do without: the libraries that it uses, its main function.
#pragma once

#include <span>
#include <string_view>

#include "outline/document.h"

struct LibraryRow {
  std::string_view library;              // "<stdio.h>", "java.util.*"
  std::string_view names;                // that need it, between blanks: "FILE", "puts(" where it is called, "map<"
  bool (*needs)(const Node*) = nullptr;  // or what a node is
  std::string_view rival = {};           // needed only beside this library, which has the name too
};

// Inserts a node of this name for each library that is used and not yet named. Part files that belong to the document
// count too. Tells whether there were any.
bool InsertLibraryNodes(Document& document, std::string_view nodeName, std::span<const LibraryRow> libraries);

// The main function of the language, with the arguments it has there. The selected node is the anchor.
Node* InsertMainNode(Place place, Node* anchor);
