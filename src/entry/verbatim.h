// Source that no node has a form for stands in parts, line by line as it was typed.
#pragma once

#include <string_view>

#include "entry/line_place.h"

// One or more lines.
Node* KeepVerbatim(LinePlace at, std::string_view text);
void BecomeVerbatim(Node* node, std::string_view text);
// The lines typed behind it stand in its block.
bool OpensVerbatim(const Node* node, int language);
// The last line of their block, which says more than the end of its brackets: "} *first, last;", "}, 10);".
void EndVerbatim(Node* block, std::string_view line);
// The heads of the block, and of those that it goes on with, stand as such lines around the same nodes.
void MakeVerbatim(Node* block);
