#include "outline/shown_rows.h"

#include <algorithm>

namespace {

constexpr int kMany = 50;  // changes that take as long as a new list

std::vector<ShownRows*>& Lists() {
  static std::vector<ShownRows*> lists;
  return lists;
}

void AddRows(std::vector<void*>& rows, const Node* first, const Node* end) {
  for (const Node* row = first; row != end; row = row->expanded ? row->Next() : row->NextOutside())
    rows.push_back(const_cast<Node*>(row));
}

}  // namespace

ShownRows::ShownRows(const Tree& tree) : tree_(tree) { Lists().push_back(this); }
ShownRows::~ShownRows() { std::erase(Lists(), this); }

const std::vector<void*>& ShownRows::All() {
  if (!isListed_) {
    rows_.clear();
    AddRows(rows_, tree_.Root(), nullptr);
    isListed_ = true;
  }
  changes_ = 0;
  return rows_;
}

// Null where nobody has to know.
ShownRows* ShownRows::ToChange(const Node* first) {
  if (!first) return nullptr;
  for (ShownRows* list : Lists()) {
    if (&list->tree_ != &first->Owner()) continue;
    if (list->isListed_ && ++list->changes_ > kMany) list->isListed_ = false;
    return list->isListed_ && first->IsVisible() ? list : nullptr;
  }
  return nullptr;
}

bool ShownRows::Find(const Node* row, std::vector<void*>::iterator& place) {
  place = row ? std::ranges::find(rows_, static_cast<const void*>(row)) : rows_.end();
  return isListed_ = !row || place != rows_.end();
}

void ShownRows::Show(const Node* first, const Node* end) {
  ShownRows* const list = ToChange(first);
  std::vector<void*>::iterator place;
  if (!list || !list->Find(end, place)) return;
  std::vector<void*> rows;
  AddRows(rows, first, end);
  list->rows_.insert(place, rows.begin(), rows.end());
}

void ShownRows::Hide(const Node* first, const Node* end) {
  ShownRows* const list = ToChange(first);
  std::vector<void*>::iterator from, to;
  if (list && list->Find(first, from) && list->Find(end, to)) list->rows_.erase(from, to);
}

void SetExpanded(Node* node, bool expanded) {
  if (node->expanded == expanded) return;
  if (!expanded) ShownRows::Hide(node->FirstChild(), node->NextOutside());
  node->expanded = expanded;
  if (expanded) ShownRows::Show(node->FirstChild(), node->NextOutside());
}
