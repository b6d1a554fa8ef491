// Changing the shape of an outline without losing anything of it.
#pragma once

#include <vector>

#include "editing/edit.h"

// Into the previous sibling, of the first one or, for counterparts, of each. False when there is none.
bool Demote(Document& document, const Operand& operand);
// Out of the parent, right behind it.
bool Promote(Document& document, const std::vector<Node*>& nodes);
