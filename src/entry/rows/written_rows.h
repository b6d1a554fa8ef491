// Whether what rows write says a line that was typed.
#pragma once

#include <string>
#include <vector>

#include "base/source_tokens.h"
#include "srcgen/written_source.h"

bool HasSource(int language);  // whether rows write any there, as those of texts don't
// Whether the rows from first to last write the line. Where it is the head of a block, that is the block of one of
// them.
bool Writes(Node* first, Node* last, Node* block, const SourceTokens& line, int language);

// What a block writes behind its lines.
std::vector<std::string> EndOf(Node* block, int language);
bool WritesEnd(Node* block, const SourceTokens& line, int language);  // whether its end says this line
bool WritesNoBody(Node* block, int language);                         // "void f();"

// The heads of the blocks that are open around a place, from outside, as they stand in a file.
struct OpenBlocks {
  std::string source;
  std::vector<Node*> blocks;
  std::vector<size_t> ends;  // of their heads
};
OpenBlocks SourceAround(Node* innermost, int language);
