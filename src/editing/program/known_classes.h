// The classes of a program, by their names, and how they are related. All are gathered once behind a change of the
// tree.
#pragma once

#include <string>
#include <unordered_map>
#include <vector>

#include "outline/tree.h"

struct Classes {
  std::vector<Node*> all;
  std::unordered_map<std::string, std::vector<Node*>> named, derived;  // by their own names and those of their bases
  std::unordered_map<std::string, std::string> meant;  // by other names of types: "Box*" of "typedef Box* Ref"
};
const Classes& ClassesOf(const Tree& tree);

std::vector<Node*> WithDerivedClasses(const std::vector<Node*>& types);
std::vector<Node*> WithBaseClasses(Node* type);
