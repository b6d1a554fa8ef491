// Statements that become a function of their own: what they take from the one that they stand in, what they give back,
// and the call that takes their place.
#pragma once

#include <string>
#include <vector>

#include "outline/names.h"

struct ExtractedMethod {
  std::vector<DeclaredName> arguments;
  std::vector<DeclaredName> unset;    // known before, but without a value
  std::vector<DeclaredName> results;  // changed, and used behind the statements
  std::vector<std::string> declared;  // those of the results that nobody knew before
  bool returns = false;               // the function ends with them
  std::string type;                   // that the function has, when it does
  bool isPossible = true;             // false: "break" leads out of them, or they change more than a call can give
};
Node* FunctionAround(const Node* statement);  // null at the top
ExtractedMethod PlanExtraction(const std::vector<Node*>& statements);

// The method stands before the statements, as it was typed. They move into it, and it to its class or to the top.
void MoveIntoMethod(const ExtractedMethod& plan, const std::vector<Node*>& statements, Node* method);
