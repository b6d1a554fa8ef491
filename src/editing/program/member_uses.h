// What the methods of a class say of a member that leaves the class.
#pragma once

#include <string_view>

#include "outline/tree.h"

// "count" to "counter->count", and "this->count" with it. A parameter or variable of the name is another thing.
// Whether there was anything to replace.
bool ReplaceMember(Node* type, std::string_view name, std::string_view by);

// In C++ a constructor can initialize only members of its own: the others get their values in its body.
void InitializeInBody(Node* type, std::string_view name);

// The node comes behind what stands in the head of a constructor and what that gives the base.
Node* CreateInConstructor(Node* constructor, std::string_view title, std::string_view text);
