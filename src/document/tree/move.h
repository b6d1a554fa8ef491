// Changing the shape of an outline without losing anything of it.
#pragma once

#include "outline/tree_context.h"

// Into the previous sibling. False when there is none.
bool Demote(TreeContext& context, bool following);
// Out of the parent, right behind it.
bool Promote(TreeContext& context, bool following);
