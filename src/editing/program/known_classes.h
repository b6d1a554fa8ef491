// The classes of a program, by their names, and how they are related. All are gathered once behind a change of the
// tree.
#pragma once

#include <string>
#include <string_view>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "outline/tree.h"

// Some of them, known by the last words of their names, so that nobody searches a text for each one.
class ClassGroup {
 public:
  ClassGroup() = default;
  explicit ClassGroup(const std::vector<Node*>& classes);
  void Add(Node* type);
  auto begin() const { return all_.begin(); }
  auto end() const { return all_.end(); }
  bool empty() const { return all_.empty(); }
  bool Has(const Node* type) const { return known_.contains(type); }
  std::vector<Node*> WithWordsOf(std::string_view text) const;  // which can name no others

 private:
  std::vector<Node*> all_;
  std::unordered_set<const Node*> known_;
  std::unordered_map<std::string, std::vector<Node*>> byWord_;
};

struct Classes {
  ClassGroup all;
  std::unordered_set<std::string> scopes;  // what a name can begin with: "shop" of "shop::Store"
  std::unordered_map<std::string, std::vector<Node*>> named, derived;  // by their own names and those of their bases
  std::unordered_map<std::string, std::string> meant;  // by other names of types: "Box*" of "typedef Box* Ref"
};
const Classes& ClassesOf(const Tree& tree);

std::vector<Node*> WithDerivedClasses(const std::vector<Node*>& types);
std::vector<Node*> WithBaseClasses(Node* type);
bool HasBaseElsewhere(const Node* type);  // in no row of the program, which doesn't tell what that has
