// Words that grow into nodes: entries of the completion lists with an outline below them.
#pragma once

#include <string_view>

#include "outline/document.h"

// Replaces the node by what the first such entry holds that begins with its name. Where a "|" stands in these nodes,
// the title is opened with the caret there. False: there is none.
bool ExpandCompletionEntry(Document& document, Node* node);
bool GrowsIntoNodes(const Document& document, std::string_view name);
