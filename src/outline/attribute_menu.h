// The menu that shows and toggles the signs of a node.
#pragma once

#include <array>
#include <string>
#include <string_view>

// What the items that toggle a sign call it, by sign.
inline constexpr std::array<std::string_view, 13> SignNames = {"sync",     "private",  "protected", "final",  "static",
                                                               "argument", "throws",   "transient", "native", "const",
                                                               "friend",   "template", "public"};

// "static " to "static(&S)", unless the caption marks a letter itself.
std::string AddAcceleratorToCaption(std::string_view caption);
