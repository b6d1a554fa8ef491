#include "outline/defined_classes.h"

#include <unordered_map>

#include "outline/node_kinds.h"
#include "outline/tree_state.h"

const Node* FindDefinedClass(const Tree& tree, const std::string& name) {
  static TreeState known;
  static std::unordered_map<std::string, const Node*> classes;
  if (!known.IsThatOf(tree)) {
    known = TreeState(tree);
    classes.clear();
    for (const Node* node = tree.Root(); node; node = node->Next()) {
      if (IsClassNode(node) && node->HasChildren()) classes.emplace(node->rec.name, node);
    }
  }
  const auto found = classes.find(name);
  return found == classes.end() ? nullptr : found->second;
}
