// A class that another one has moved members to, and refers to through a variable.
#pragma once

#include <vector>

#include "outline/tree.h"

// What the owner still says of the members goes through the variable, which its constructors fill.
void UseThroughRelation(const std::vector<Node*>& members, Node* owner, Node* related);

// A class that is derived from another one of the outline refers to it instead.
Node* BaseBeside(const Node* type);  // null: it is derived from none
bool MayBeMade(const Node* type);    // objects of it: it is not abstract
void ReferToBase(Node* type, Node* base);
