// The menu that shows and toggles the signs of a node.
#pragma once

#include <array>
#include <string>
#include <string_view>

// The items of the node-attribute menu, by sign.
inline constexpr std::array<std::string_view, 13> SignItems = {
    "sync2",      "private2", "protected2", "final2",  "static2",   "argument2", "throws2",
    "transient2", "native2",  "const2",     "friend2", "template2", "public2"};

// "static " to "static(&S)", unless the caption marks a letter itself.
std::string AddAcceleratorToCaption(std::string_view caption);
