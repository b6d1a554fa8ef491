// Whether a name means a type where variables are called the same: "struct box box", "Color Color", "a::Box".
#pragma once

#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "editing/program/object_members.h"

struct NameUse;

// A function of C# that is used like a variable: "Size () // int" with "get (out)" below it.
bool IsProperty(const Node* node);
bool AnnouncesType(const Node* row);  // "struct box;", "class Box;"

class TypeNames {
 public:
  TypeNames() = default;
  explicit TypeNames(const std::vector<const Node*>& rows);  // all that declare the name
  Reach MeansType(const Node* node, std::string_view text, const NameUse& use, bool isTitle) const;

 private:
  bool IsOutsideOfVariables(const Node* node) const;
  Reach MeansMember(std::string_view member) const;

  std::vector<const Node*> types_, scopes_;    // the second of the variables
  std::set<std::string, std::less<>> around_;  // what the types stand in: "a" of "a::Box"
};
