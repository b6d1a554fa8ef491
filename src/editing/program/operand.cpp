#include "editing/program/operand.h"

#include <algorithm>
#include <utility>

#include "outline/navigation.h"

namespace {

std::vector<Node*> LevelBetween(Node* first, const Node* last) {
  std::vector<Node*> nodes;
  for (Node* node = first; node; node = node->Level() < first->Level() ? node->Next() : node->NextOutside()) {
    if (node->Level() == first->Level()) nodes.push_back(node);
    if (node == last) break;
  }
  return nodes;
}

std::vector<Node*> NodesBetween(Node* first, Node* last, Shape shape) {
  std::vector<Node*> nodes;
  switch (shape) {
    case Shape::One:
      return {last};
    case Shape::Siblings:
      return SiblingsBetween(first, last);
    case Shape::Line:
      for (Node* node = last; node != first->Parent(); node = node->Parent()) nodes.push_back(node);
      std::ranges::reverse(nodes);
      return nodes;
    case Shape::Level:
      return LevelBetween(first, last);
    case Shape::Counterparts:
      for (Node* node = first; node; node = FindNextNodeAtSamePosition(node, last)) nodes.push_back(node);
      return nodes;
  }
  return nodes;
}

}  // namespace

bool MarkFits(const Document& document, Shape shape) {
  const Node* mark = document.marked;
  const Node* selected = document.tree.Selected();
  if (!mark) return false;
  switch (shape) {
    case Shape::One:
      return mark == selected;
    case Shape::Siblings:
      return mark != selected && mark->Parent() && mark->Parent() == selected->Parent();
    case Shape::Line:
      return selected->IsInside(mark);
    case Shape::Level:
      return mark->Parent() && mark->Level() == selected->Level();
    case Shape::Counterparts:
      return mark->Parent() && mark->Parent() != selected->Parent() && mark->Level() == selected->Level() &&
             GetSiblingItemNumber(mark) == GetSiblingItemNumber(selected);
  }
  return false;
}

Operand TakeOperand(Document& document, std::initializer_list<Shape> shapes) {
  Node* selected = document.tree.Selected();
  if (document.marked == selected) {
    SetMark(document, nullptr);
    return {{selected}};
  }
  for (const Shape shape : shapes) {
    if (!MarkFits(document, shape)) continue;
    Node *first = document.marked, *last = document.tree.Selected();
    if (document.tree.IsBefore(last, first)) std::swap(first, last);
    SetMark(document, nullptr);
    return {NodesBetween(first, last, shape), shape};
  }
  return {{selected}};
}

std::vector<Node*> SiblingsFrom(Node* first) {
  std::vector<Node*> nodes;
  for (Node* node = first; node; node = node->NextSibling()) nodes.push_back(node);
  return nodes;
}

std::vector<Node*> SiblingsBetween(Node* a, Node* b) {
  if (a->Owner().IsBefore(b, a)) std::swap(a, b);
  std::vector<Node*> nodes;
  for (Node* node = a;; node = node->NextSibling()) {
    nodes.push_back(node);
    if (node == b) return nodes;
  }
}
