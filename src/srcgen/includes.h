// The libraries that a document uses without saying so, as nodes at its top.
#pragma once

#include <span>
#include <string_view>

#include "outline/tree_context.h"

struct LibraryRow {
  std::string_view library;                      // "<stdio.h>", "java.util.*"
  std::string_view names;                        // of nodes that need it, between blanks
  std::span<const std::string_view> words = {};  // the same for words anywhere in a head
};

// Inserts a node of this name for each library that is used and not yet named. Part files that belong to the document
// count too. Tells whether there were any.
bool InsertLibraryNodes(TreeContext& context, std::string_view nodeName, std::span<const LibraryRow> libraries);

// Where they go: the first top node, behind a comment that tells what the document belongs to.
Node* FirstCodeNode(const Tree& tree);
