// The way to a page from the pages above it, as a line of links: "Home > Zoo".
#pragma once

#include <string>

#include "outline/tree.h"

// The document's share of the path of the node's page. A "_path" node of the node or the document can say it; else it
// links the document's page, behind the page that a comment of the document names as its parent.
std::string GetPagePathText(const Node* node);
