// Members that a program reaches through an object: "s.count", "new Stack().push(3)", "Stack::size".
#pragma once

#include <string>
#include <vector>

#include "outline/tree.h"

std::vector<Node*> WithDerivedClasses(Node* type);
std::vector<Node*> WithBaseClasses(Node* type);

struct Member {
  std::string name;
  bool isField = false;
  bool isStatic = false;
  Node* node = nullptr;  // none where the methods only assign it
};
// Whether the node reaches the member of an object of these classes, as far as declarations tell.
bool ReachesMember(const Node* node, const std::vector<Node*>& types, const Member& member);
// "s.count" to "s." and what it is by an object, "Stack.size" to what it is by a class.
struct NewPath {
  std::string byObject, byClass;  // "counter.count", "Counter.size"
};
bool ReplaceReached(Node* node, const std::vector<Node*>& types, const Member& member, const NewPath& path);
