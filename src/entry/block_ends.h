// Typed lines that end a block, or go on with it.
#pragma once

#include <string_view>

#include "outline/tree.h"

// "}", "} while (x);", "} Point;", "end": no node of its own.
bool EndsBlock(std::string_view line, int language);
// Gives the block what its last line says, the name of a type or the condition of a loop. The block that has ended,
// which is not always the one that holds the line before: all labels end with their "switch". Null: there is none.
Node* EndBlock(Node* block, std::string_view line);
// The same, and the block writes this end then; the last node that the end made, or the block. Null: it can't end so.
Node* EndAsTyped(Node* block, std::string_view line, int language);

// "case 1:" and "public:" end with the next one, or with the block around them.
bool IsOpenLabel(const Node* node);

// "else" typed behind the last statement of an "if" ends that block: the node that it stands behind. "} else" does so
// even when the selected node is a block that it could go on with, and so does one behind a block that has its "end".
Node* BlockBefore(Node* selected, std::string_view line, bool hasEnded = false);
// "else" typed below the "if" that it goes on with.
bool GoesOnWithBlock(const Node* block, std::string_view line);
