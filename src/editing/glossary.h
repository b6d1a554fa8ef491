// References of the glossary to places of their document: "_file () // .pat # 12".
#pragma once

#include <string>
#include <vector>

#include "outline/tree.h"

// They name nodes by their index. In the scope of this guard nodes may come before others: the numbers follow.
class KeepGlossaryReferences {
 public:
  explicit KeepGlossaryReferences(Tree& tree);
  ~KeepGlossaryReferences();
  KeepGlossaryReferences(const KeepGlossaryReferences&) = delete;

 private:
  struct Reference {
    NodeRef file, target;
  };
  Tree& tree_;
  std::vector<Reference> references_;
};
