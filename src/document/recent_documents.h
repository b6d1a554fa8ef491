// The list of documents opened or saved last.
#pragma once

#include <string>
#include <string_view>

#include "outline/tree_context.h"

// Puts the tree's document to the top, with its title and the selected node. Unnamed and secret ones are not listed.
void AddToPrevFiles(const TreeContext& context, std::string_view file);

bool IsSecretDocument(const TreeContext& context);  // the main document, when its first node is called "_secret"
