// Members that a program reaches through an object: "s.count", "new Stack().push(3)", "Stack::size".
#pragma once

#include <string>
#include <vector>

#include "editing/program/known_classes.h"
#include "outline/names.h"
#include "outline/tree.h"

struct Member {
  std::string name;
  bool isField = false;
  bool isStatic = false;
  Node* node = nullptr;        // none where the methods only assign it
  bool isOfOthersToo = false;  // "{count: 1}" of JavaScript has no class
  bool hasNamesakes = true;    // as far as whoever asks knows
};
std::string_view ObjectAt(std::string_view text, size_t member);  // "s" of "s.count", "list" of "list[0].count"
// What a word means: another thing than the one that is asked for, that very one, or what the program doesn't tell.
enum class Meaning { Another, Unknown, It };
// Of what is reached there, "count" of "s.count": it is the member of an object of these classes, as far as
// declarations tell.
Meaning MeaningOfReached(const Node* node, std::string_view text, size_t at, const ClassGroup& types,
                         const Member& member);
// That of "const { count } = list", "({ count }) => count" and "const { count } of lists".
Meaning MeaningInPattern(const Node* node, std::string_view text, const NameUse& use, bool isTitle,
                         const ClassGroup& types, const Member& member);
bool ReachesMember(const Node* node, const ClassGroup& types, const Member& member);
// "s.count" to "s." and what it is by an object, "Stack.size" to what it is by a class.
struct NewPath {
  std::string byObject, byClass;  // "counter.count", "Counter.size"
};
bool ReplaceReached(const std::vector<Node*>& nodes, const ClassGroup& types, const Member& member,
                    const NewPath& path);
