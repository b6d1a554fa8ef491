// Whether what rows write says a line that was typed.
#pragma once

#include <string>
#include <vector>

#include "base/source_tokens.h"
#include "srcgen/written_rows.h"

bool HasSource(int language);  // whether rows write any there, as those of texts don't
// Whether the rows from first to last write the line. Where it is the head of a block, that is the block of one of
// them.
bool Writes(Node* first, Node* last, Node* block, const SourceTokens& line, int language);

// What a block writes before its lines and behind them.
std::string HeadOf(Node* block);
std::vector<std::string> EndOf(Node* block, int language);
bool WritesEnd(Node* block, const SourceTokens& line, int language);  // whether its end says this line
bool WritesNoBody(Node* block, int language);                         // "void f();"
