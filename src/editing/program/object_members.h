// Members that a program reaches through an object: "s.count", "new Stack().push(3)", "Stack::size".
#pragma once

#include <string>
#include <vector>

#include "outline/names.h"
#include "outline/tree.h"

bool DeclaresObjects(const Node* row);  // "Box a(1), b(2) ()" in C++
std::vector<Node*> WithDerivedClasses(const std::vector<Node*>& types);
std::vector<Node*> WithBaseClasses(Node* type);

struct Member {
  std::string name;
  bool isField = false;
  bool isStatic = false;
  Node* node = nullptr;        // none where the methods only assign it
  bool isOfOthersToo = false;  // "{count: 1}" of JavaScript has no class
};
// Of "list[0]", "new Stack(1)", "Stack.new" and "(*s)": list, Stack, Stack, s.
std::string_view LastName(std::string_view text);
std::string_view ObjectAt(std::string_view text, size_t member);  // "s" of "s.count", "list" of "list[0].count"
// Whether what is reached there, "count" of "s.count", is the member of an object of these classes, as far as
// declarations tell: perhaps, where they say nothing and other classes have such a member; unknown, where it may also
// be that of a list.
enum class Reach { No, Unknown, Perhaps, Yes };
Reach ReachAt(const Node* node, std::string_view text, size_t at, const std::vector<Node*>& types,
              const Member& member);
// That of "const { count } = list", "({ count }) => count" and "const { count } of lists".
Reach ReachByPattern(const Node* node, std::string_view text, const NameUse& use, bool isTitle,
                     const std::vector<Node*>& types, const Member& member);
bool ReachesMember(const Node* node, const std::vector<Node*>& types, const Member& member);
// "s.count" to "s." and what it is by an object, "Stack.size" to what it is by a class.
struct NewPath {
  std::string byObject, byClass;  // "counter.count", "Counter.size"
};
bool ReplaceReached(Node* node, const std::vector<Node*>& types, const Member& member, const NewPath& path);
