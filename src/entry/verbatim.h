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
// Those that end its block stand behind it: "}", "});".
Node* LastEndOf(Node* node);
bool HasEnded(Node* node, int language);
// The kept lines before this place end within a statement: "foo(a," or "x = [".
bool GoesOnWithLine(LinePlace at, bool endsBlock, int language);
// The block, and those that it goes on with, as such lines around the same nodes. They end with the next line that is
// typed behind them.
Node* MakeVerbatim(Node* block);

// The nodes from first to last write the line; the open one is the last of them that a block can stand in.
bool Writes(Node* first, Node* last, Node* open, const SourceTokens& typed, int language);
std::string WrittenBy(Node* first, Node* last);  // with all that stands below them
// What the nodes from the first one on write before the place.
std::string WrittenBefore(Node* first, LinePlace at);
// Brackets of the block's statement are open behind the line that ends the block.
bool GoesOnBehind(Node* block, const SourceTokens& end, int language);
bool WritesNoBody(Node* block, int language);               // "void f();"
std::vector<std::string> EndOf(Node* block, int language);  // what the nodes write behind its lines
bool EndsAsTyped(Node* block, const SourceTokens& typed, int language);
