// Source that no node has a form for stands in parts, line by line as it was typed; and whether nodes write what was
// typed.
#pragma once

#include <string_view>

#include "base/source_tokens.h"
#include "entry/line_place.h"

// One or more lines.
Node* KeepVerbatim(LinePlace at, std::string_view text);
// A bracket that holds values, not statements, is open behind the code, or an operator waits for its other side.
bool GoesOn(const SourceTokens& tokens, int language);
void BecomeVerbatim(Node* node, std::string_view text);
// The lines typed behind it stand in its block.
bool OpensVerbatim(const Node* node, int language);
// The last line of their block, which says more than the end of its brackets: "} *first, last;", "}, 10);".
void EndVerbatim(Node* block, std::string_view line);
// The block, and those that it goes on with, as such lines around the same nodes.
void MakeVerbatim(Node* block);

// The nodes from first to last write the line; the open one is the last of them that a block can stand in.
bool Writes(Node* first, Node* last, Node* open, const SourceTokens& typed, int language);
std::string WrittenBy(Node* first, Node* last);             // with all that stands below them
bool WritesNoBody(Node* block, int language);               // "void f();"
std::vector<std::string> EndOf(Node* block, int language);  // what the nodes write behind its lines
bool EndsAsTyped(Node* block, const SourceTokens& typed, int language);
