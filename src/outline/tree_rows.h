// Shows a node tree in a view, and takes the tree's events for it. Whoever else wants them hooks in here.
#pragma once

#include <functional>

#include "outline/document.h"
#include "outline/shown_rows.h"
#include "platform/tree_view.h"

class NodeRows : public TreeRows {
 public:
  explicit NodeRows(Tree& tree);
  ~NodeRows() override;

  void ShowIn(TreeView* view) { view_ = view; }

  // Behind the view's own answer, at once, also when code selects or folds.
  std::function<void(Node*)> onSelect, onExpand, onCollapse;
  std::function<void()> onChange;  // of anything that a row shows

  const std::vector<void*>& Rows() override { return shown_.All(); }
  TreeRow Row(void* row) override;
  void* SelectedRow() override { return tree_.Selected(); }
  void Select(void* row) override { tree_.Select(static_cast<Node*>(row)); }
  void SetExpanded(void* row, bool expanded) override;
  void Hold(void* row) override { held_ = static_cast<Node*>(row); }
  void* HeldRow() override { return held_.Get(); }

 private:
  Tree& tree_;
  ShownRows shown_;
  TreeView* view_ = nullptr;
  NodeRef held_;
};

inline Node* AsNode(void* row) { return static_cast<Node*>(row); }
