// The variables that a statement knows.
#pragma once

#include <string_view>
#include <vector>

#include "base/languages.h"
#include "outline/names.h"

bool IsLocalName(std::string_view name);  // no member
bool IsLoop(const Node* node);            // also "[1, 2].each do |x|"
bool DeclaresObjects(const Node* row);    // "Box a(1), b(2) ()" in C++

// The variables of a leaf, each by itself: "a" and "b" of "{ a, b }", and in "a = b = 3" those of its value.
std::vector<DeclaredName> SetBy(const Node* leaf);
std::vector<DeclaredName> DeclaredBy(Node* node, int language);
void AddNew(std::vector<DeclaredName>& variables, const std::vector<DeclaredName>& more);
// What the statement can see of the function around it, the innermost last.
std::vector<DeclaredName> VisibleAt(Node* statement, const Node* function, int language);
