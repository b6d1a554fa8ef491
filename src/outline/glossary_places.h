// Where the terms of a glossary stand in their document: rows "_file () // .pat # 12", which name others by their
// index.
#pragma once

#include <unordered_map>
#include <vector>

#include "outline/tree.h"

Node* GlossaryPlace(const Node* file);  // the row that it names; null for one of another document

// The rows that all places of a glossary name. Where one is gone, it may have been cut and pasted since: the row that
// has the noted line now, or the term as its title, is taken for it.
class RowsOfGlossary {
 public:
  explicit RowsOfGlossary(const Tree& tree);
  const Node* Of(const Node* file) const;

 private:
  std::unordered_map<const Node*, const Node*> rows_;
};

// In the scope of this guard rows may come, go and move: the numbers follow. Where a row is gone the place is that of
// the root, which no page lists.
class KeepGlossaryPlaces {
 public:
  explicit KeepGlossaryPlaces(Tree& tree);
  ~KeepGlossaryPlaces();
  KeepGlossaryPlaces(const KeepGlossaryPlaces&) = delete;

 private:
  struct Place {
    NodeRef file, target;
  };
  Tree& tree_;
  std::vector<Place> places_;
};
