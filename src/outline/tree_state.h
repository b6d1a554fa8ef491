#pragma once

#include "outline/tree.h"

// Tells whether what was once found out about a tree still holds.
class TreeState {
 public:
  TreeState() = default;
  explicit TreeState(const Tree& tree) : root_(tree.Root()), changes_(tree.Changes()) {}
  bool IsThatOf(const Tree& tree) const { return root_ == tree.Root() && changes_ == tree.Changes(); }

 private:
  NodeRef root_;  // null when its tree is gone, whatever stands at that place now
  uint64_t changes_ = 0;
};
