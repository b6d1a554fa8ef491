// What a tree command works on: the selected node, or what the mark and the selection delimit together.
#pragma once

#include <initializer_list>
#include <vector>

#include "outline/document.h"
#include "outline/mark.h"

enum class Shape {
  One,           // the selected node alone
  Siblings,      // from one to the other
  Line,          // the selection stands below the mark: the way down between them
  Level,         // all nodes of their level between them, whatever their parents
  Counterparts,  // those at the same place under their parents: a column of a table
};

// Whether mark and selection have this shape. Several can fit at once.
bool MarkFits(const Document& document, Shape shape);

struct Operand {
  std::vector<Node*> nodes;  // in their order; never empty
  Shape shape = Shape::One;
};
// The first shape that fits; the mark has served then. Without one it stays.
Operand TakeOperand(Document& document, std::initializer_list<Shape> shapes = {Shape::Siblings});

std::vector<Node*> SiblingsFrom(Node* first);          // to the last one
std::vector<Node*> SiblingsBetween(Node* a, Node* b);  // both included, in their order
