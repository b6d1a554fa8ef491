// Lines of a page: tags begin and end wherever a line likes.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "entry/line_place.h"

bool IsEmptyElement(std::string_view name);  // "br", which has no end tag

// The elements that the line ends though it doesn't begin them, the innermost first.
std::vector<std::string> ElementsEndedBy(std::string_view line);
// "<p class="x">" and nothing else.
bool IsStartTag(std::string_view line);
// "</p>" and nothing else.
bool IsEndTag(std::string_view line);

// What began the element that ends at this place: its node around the place or before it, or a line kept as it was
// typed. The node that has just ended is none; of those before the place only the open ones are.
Node* OpenerOf(LinePlace at, std::string_view name, const Node* ended, const std::vector<NodeRef>& open);
// Behind the elements that a new one ends without a word, "<li>" one "<li>".
LinePlace BehindEndedBy(std::string_view line, LinePlace at);
// The element holds all that was typed since it began.
void TakeLinesBehind(Node* element, LinePlace at);
// Its start tag as a line, which another line ends.
void KeepStartTag(Node* element);
void KeepStartTagsBetween(Node* inner, const Node* around);  // of those that end with the one around them
// Behind all that stands beside the opener and was typed before.
LinePlace BehindLinesOf(Node* opener, LinePlace at);
