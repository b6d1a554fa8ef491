// Sorting nodes by what they say. Equal ones keep their order.
#pragma once

#include <optional>

#include "outline/document.h"

enum class NodeKey { Name, Text, Type, Date, Number, Suffix, Element, ChildText };
struct SortRequest {
  NodeKey key = NodeKey::Name;
  bool recursive = false;
  size_t index = 0;  // of the element, or of the child whose text counts
};
void SortChildNodes(Node* parent, const SortRequest& request);

// While one lives, a list is read as one.
class ReadsLists {
 public:
  explicit ReadsLists(const Document& document);

 private:
  std::optional<ScopedReading> asText_;
};

// Of a text: what stands there belongs to the title before it.
bool GoesOnWithTitle(const Node* row);

// Of a program, where names are no titles: what a file includes or runs, and rows that hold arguments, steps or values.
bool IsStatement(const Node* row);
bool HoldsSteps(const Node* row);
