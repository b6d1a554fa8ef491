// Nodes made from plain text.
#pragma once

#include <string_view>

#include "outline/tree.h"

// What can't stand in a title stays in the text.
Node* CreateTitledNode(Place place, Node* anchor, std::string_view title, std::string_view body = {});

// A "_text" node.
Node* CreateTextNode(Place place, Node* anchor, std::string_view text, std::string_view head = {});
