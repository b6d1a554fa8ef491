#include "outline/tree_rows.h"

#include "outline/node_text.h"

NodeRows::NodeRows(Tree& tree) : tree_(tree), shown_(tree) {
  tree.onStructure = [this] {
    if (view_) view_->RowsChanged();
    if (onChange) onChange();
  };
  tree.onRow = [this](Node* node) {
    if (view_) node == tree_.Selected() ? view_->SelectedRowChanged() : view_->Repaint();
    if (onChange) onChange();
  };
  tree.onSelect = [this](Node* node) {
    const NodeRef selected = node;
    if (view_) {
      tree_.MakeVisible(node);
      view_->SelectionChanged();  // ends a title edit, which may change the tree
    }
    if (onSelect && selected && tree_.Selected() == node) onSelect(node);
  };
  tree.onExpand = [this](Node* node) {
    if (view_) view_->RowsChanged();
    if (onExpand) onExpand(node);
  };
  tree.onCollapse = [this](Node* node) {
    if (view_) view_->RowsChanged();
    if (onCollapse) onCollapse(node);
  };
}

NodeRows::~NodeRows() {
  tree_.onStructure = {};
  tree_.onRow = tree_.onSelect = tree_.onExpand = tree_.onCollapse = {};
}

TreeRow NodeRows::Row(void* row) {
  const Node* node = AsNode(row);
  const bool hasChildren = node->HasChildren();
  return {DisplayedTitle(node), node->picture, node->mark, hasChildren, hasChildren && node->expanded, node->Level()};
}

void NodeRows::SetExpanded(void* row, bool expanded) {
  expanded ? tree_.Expand(AsNode(row)) : tree_.Collapse(AsNode(row));
}
