// Links of pages as nodes: a page is a node with its address as its text, and its links stand below it.
#pragma once

#include <string>
#include <vector>

#include "outline/document.h"
#include "web/link_filter.h"

// The page with its links behind the selected node, or below the root. False when it could not be fetched, or the user
// stopped. The page's node comes back through the last argument.
bool AddPageWithLinks(Document& document, const std::string& url, const LinkFilter& filter, Node** page = nullptr);

// The same one level deeper, for all leaves of these subtrees that lead to a page.
bool ExtendLinks(Document& document, const std::vector<Node*>& tops, const LinkFilter& filter);
