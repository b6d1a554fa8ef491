// The rows that an outline shows: those that no folded one hides. Its tree tells of each change, so that what came is
// listed and what went is taken out, and nothing else is looked at, however long the outline is.
#pragma once

#include <vector>

#include "outline/tree.h"

class ShownRows {
 public:
  explicit ShownRows(const Tree& tree);
  ~ShownRows();
  ShownRows(const ShownRows&) = delete;

  const std::vector<void*>& All();  // nodes, as their view names them

  // From the first one to the end, null behind the last of all: once they are there, or while they still are.
  static void Show(const Node* first, const Node* end);
  static void Hide(const Node* first, const Node* end);

 private:
  static ShownRows* ToChange(const Node* first);
  bool Find(const Node* row, std::vector<void*>::iterator& place);

  const Tree& tree_;
  std::vector<void*> rows_;
  bool isListed_ = false;
  int changes_ = 0;  // since somebody asked
};

// The one way to fold a row or to open it. It fires nothing: Tree::Collapse and Tree::Expand do.
void SetExpanded(Node* node, bool expanded);
