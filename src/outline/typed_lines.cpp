#include "outline/typed_lines.h"

bool TypedLines::Cover(const Node* row) const {
  const Tree& tree = row->Owner();
  if (!block || !next || &block->Owner() != &tree || row == block || !row->IsInside(block)) return false;
  if (before && !tree.IsBefore(before->LastDescendant(), row)) return false;
  return next == block || !next->IsInside(block) || !tree.IsBefore(next->LastDescendant(), row);
}
