#pragma once

#include <string>

#include "outline/tree.h"

// The first class of this name that has something below it. All are gathered once behind a change of the tree.
const Node* FindDefinedClass(const Tree& tree, const std::string& name);
