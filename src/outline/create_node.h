// The one way to make a node: title parsed, text stored, picture chosen. It selects nothing and marks nothing modified;
// commands do that once, when they are through.
#pragma once

#include <string_view>

#include "outline/tree.h"

Node* CreateNode(Place place, Node* anchor, std::string_view title, std::string_view text = {});
