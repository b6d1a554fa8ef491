// An outline as a table of replacements: each name is a pattern, its text takes the place of what matches.
#pragma once

#include <string>
#include <utility>
#include <vector>

#include "base/regex.h"
#include "outline/tree.h"

class ReplaceTable {
 public:
  explicit ReplaceTable(const Tree& tree);
  std::string Apply(std::string text) const;  // row by row, each to what the one before it made

 private:
  std::vector<std::pair<Regex, std::string>> rows_;
};
