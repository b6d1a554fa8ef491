// What a document is called: its own description, or what its file and nodes say.
#pragma once

#include <string>
#include <string_view>

#include "outline/document.h"
#include "outline/tree.h"

std::string GetTreeTitle(const Document& document);

// The way to a page from the pages above it, as a line of links: "Home > Zoo".
// The document's share of the path of the node's page. A "_path" node of the node or the document can say it; else it
// links the document's page, behind the page that a comment of the document names as its parent.
// The page is the file that gets the path. Without the link it names the document only when it has such a parent.
std::string GetPagePathText(const Node* node, std::string_view page, bool linked = true, std::string title = {});
