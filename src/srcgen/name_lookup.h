// Of what type a name is.
#pragma once

#include <string>
#include <string_view>

#include "outline/tree.h"

// Where a name is used: at the selected node, in the scope that a new node there belongs to.
struct LookupPlace {
  Node* selected = nullptr;
  Node* scope = nullptr;  // the selected node itself when the new one goes below it
};

// The class of a variable, of "this" and of "super"; empty for a name that nobody declares. With uses, what is assigned
// to a name and called behind it counts as well.
std::string GetTypeOfName(const LookupPlace& place, std::string_view name, bool uses);
std::string LookupMemberType(Node* classNode, std::string_view name);  // private members of base classes excepted
