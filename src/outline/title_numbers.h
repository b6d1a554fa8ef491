// The number that a node's title gets in texts and pages, in the item-number style of its document.
#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "outline/styles.h"

class TitleNumbers {
 public:
  TitleNumbers() = default;
  explicit TitleNumbers(std::vector<ItemNumberLevel> levels, bool ofText = false)
      : levels_(std::move(levels)), ofText_(ofText) {}

  // The title with its number. The pattern "1.1" makes the second child of the third item "3.2 title"; one in quotes
  // stands before the title without a blank, and "|" in it is where the title goes. Levels count from 1.
  std::string Apply(int level, const Node* node, std::string_view title);
  const ItemNumberLevel& Level(int level) const;  // an empty one where the style ends

  static int LevelOf(const Node* node);
  // The node's place among the items beside it, from 1. Quick for nodes in their order, while the tree stays as it is.
  int PlaceOf(const Node* node);
  // A part stands for that many titles of another outline, whose own numbers go on from there.
  void Count(const Node* part, int titles) { parts_.emplace_back(part, titles); }
  void GoOnFrom(TitleNumbers& whole, const Node* part) { whole_ = &whole, place_ = part; }
  const std::vector<ItemNumberLevel>& Levels() const { return levels_; }

 private:
  std::string NumberOf(std::string_view pattern, const Node* node);

  struct Place {
    const Node* node = nullptr;
    int number = 0;
  };
  std::vector<ItemNumberLevel> levels_;
  bool ofText_ = false;       // where folders have no heading
  std::vector<Place> known_;  // by level, the last one asked for
  std::vector<std::pair<const Node*, int>> parts_;
  TitleNumbers* whole_ = nullptr;
  const Node* place_ = nullptr;
};
