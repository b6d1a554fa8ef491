// What nodes lead to: addresses, pages, pictures and texts.
#pragma once

#include <string>

#include "outline/tree_context.h"

// Opens it. Shift and Ctrl choose another browser. False when there is nothing that can be opened.
bool OpenLinkTarget(const TreeContext& context, const Node* node);
