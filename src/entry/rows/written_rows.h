// What rows write, and whether it says a line that was typed.
#pragma once

#include <string>
#include <vector>

#include "base/source_tokens.h"
#include "outline/tree.h"

bool HasSource(int language);                    // rows of the others write none, as those of texts
std::string WrittenBy(Node* first, Node* last);  // with all that stands below them
// The line may be the head of a block: its lines would stand in that one.
bool Writes(Node* first, Node* last, Node* block, const SourceTokens& line, int language);
bool WritesNoBody(Node* block, int language);               // "void f();"
std::string HeadOf(Node* block, Node* firstLine);           // null: it has none yet
std::vector<std::string> EndOf(Node* block, int language);  // what the nodes write behind its lines
bool EndsAsTyped(Node* block, const SourceTokens& line, int language);
