// What nodes lead to: addresses, pages, pictures and texts.
#pragma once

#include <string>

#include "outline/tree.h"

// Opens it. Shift and Ctrl choose another browser. False when there is nothing that can be opened.
bool OpenLinkTarget(const Node* node);

// The address that its text, its head or its title holds; empty: none.
std::string AddressOfNode(const Node* node);
