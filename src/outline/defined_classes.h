#pragma once

#include <string>

#include "outline/tree.h"

// The first class of this name that has something below it. All are gathered once behind a change of the tree.
const Node* FindDefinedClass(const Tree& tree, const std::string& name);

// Of a class with nothing below it: "extends Base", "abstract", "interface".
bool SaysKindOfClass(const Node* node);
// "Exception", or a class of the outline, also one that adds nothing to its own base. Any other head is what an object
// is made of: "red", and "Exception" too when the class has something below it elsewhere.
bool NamesOnlyItsBase(const Node* node);
