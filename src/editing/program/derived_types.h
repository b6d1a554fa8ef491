// Members of a class that move into a class above or below it, where a class names its base in its text. The new class
// stands beside the old one.
#pragma once

#include <vector>

#include "outline/tree.h"

// As the class beside it, a new one is "static" within another class of Java, and of C# open to the same others.
void BeLike(const Node* beside, Node* type);

void MoveToBase(const std::vector<Node*>& members, Node* owner, Node* base);
void MoveToDerived(const std::vector<Node*>& members, Node* owner, Node* derived);
// The interface gets the heads of the methods among the members.
void DeclareInInterface(const std::vector<Node*>& members, Node* owner, Node* interface);
// The decorator holds an object of the class, and is one itself.
void DecorateClass(Node* type, Node* decorator);
