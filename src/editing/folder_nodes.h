// Folders and files as nodes.
#pragma once

#include <string>

#include "outline/document.h"

// A folder becomes the last child of the node, with what it holds down to so many levels; a file stands behind the
// node. Null for an empty folder.
Node* AddPathToTree(Document& document, Node* node, const std::string& path, int levels);
