// What follows every change of a tree by a command.
#pragma once

#include "outline/tree_context.h"

void NotifyTreeChanged(TreeContext& context);
