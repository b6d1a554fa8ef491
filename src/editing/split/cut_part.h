// A subtree as a document of its own: cut out of the tree, where a "_part" node stays for it, or copied.
#pragma once

#include <string>
#include <vector>

#include "outline/document.h"

// The text of a part file that holds these siblings. A part that was cut out tells where it belongs.
std::string ComposePartFileText(const std::vector<Node*>& nodes, const std::string& file, bool cutting);

// Opens the part that defines the node, here or in another copy; a missing one is begun.
void ShowPartOfNode(Document& document, const Node* node, bool inOtherCopy);
