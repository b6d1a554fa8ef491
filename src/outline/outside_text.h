// Texts from pages, mails and folders on their way into nodes: they can name something there, and nothing else.
#pragma once

#include <string>
#include <string_view>

// In one line, without what would give the node another kind or text when its document is read again, or make it one
// that steers the program. The other name stands in for an empty one.
std::string OutsideTitle(std::string_view name, std::string_view missing);

// For the head or the body, with line breaks as nodes have them.
std::string OutsideText(std::string_view text);
