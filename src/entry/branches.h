// Lines that go on with a block, or end a part of it: "else", "catch", "case 2:". Where they stand.
#pragma once

#include <string_view>

#include "outline/tree.h"

// "case 1:" and "public:" end with the next one, or with the block around them.
bool IsOpenLabel(const Node* node);

// "when" and the "rescue" of a method have no end of their own, where words end the blocks.
bool EndsWithBlockAround(const Node* branch);

// "else" typed behind the last statement of an "if" ends that block: the node that it stands behind.
Node* BlockBefore(Node* selected, std::string_view line);
// Nothing but its branches may stand between "if" and its "else": the last of them, unless the line is one.
Node* LastBranchOf(Node* block, std::string_view line);
// "else" typed below the "if" that it goes on with.
bool GoesOnWithBlock(const Node* block, std::string_view line);
