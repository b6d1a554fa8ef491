// What nodes lead to: addresses, pages, pictures and texts.
#pragma once

#include <string>

#include "outline/tree.h"

// The address that its text, its head or its title holds; empty: none.
std::string AddressOfNode(const Node* node);
