// What the signs of a node mean in its language, and the menu that shows and toggles them.
#pragma once

#include <array>
#include <string>
#include <string_view>

#include "outline/tree.h"

// The items of the node-attribute menu, by sign.
inline constexpr std::array<std::string_view, 13> SignItems = {
    "sync2",      "private2", "protected2", "final2",  "static2",   "argument2", "throws2",
    "transient2", "native2",  "const2",     "friend2", "template2", "public2"};

// What a sign would say on this node; empty when it says nothing there.
std::string_view GetAttributeCaption(size_t sign, const Node* node);

// "static " to "static(&S)", unless the caption marks a letter itself.
std::string AddAcceleratorToCaption(std::string_view caption);
