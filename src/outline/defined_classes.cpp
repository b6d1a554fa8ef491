#include "outline/defined_classes.h"

#include <unordered_map>

#include "outline/node_kinds.h"

const Node* FindDefinedClass(const Tree& tree, const std::string& name) {
  static struct {
    NodeRef root;  // null when its tree is gone, whatever stands at that place now
    uint64_t changes = 0;
    std::unordered_map<std::string, const Node*> classes;
  } known;
  if (known.root != tree.Root() || known.changes != tree.Changes()) {
    known.root = tree.Root();
    known.changes = tree.Changes();
    known.classes.clear();
    for (const Node* node = tree.Root(); node; node = node->Next()) {
      if (IsClassNode(node) && node->HasChildren()) known.classes.emplace(node->rec.name, node);
    }
  }
  const auto found = known.classes.find(name);
  return found == known.classes.end() ? nullptr : found->second;
}
