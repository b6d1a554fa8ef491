#pragma once

#include <string>

#include "outline/tree.h"

// The first class of this name that has something below it. All are gathered once behind a change of the tree.
const Node* FindDefinedClass(const Tree& tree, const std::string& name);

// Of a class with nothing below it: "extends Base", "abstract", "interface".
bool SaysKindOfClass(const Node* node);
// Its head is "Exception" or a class of the outline, which may add nothing to its own base either. With any other head
// it is an object, "Circle () + // red", as it is where a class of this name has something below it.
bool NamesOnlyItsBase(const Node* node);
// Of those the ones that are no arguments of any class: "Exception" alone, or one class that has something below it.
bool NamesOneKnownBase(const Node* node);
