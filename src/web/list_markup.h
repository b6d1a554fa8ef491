// Lines of a text that become list entries in a page: "- a", "++ b", "・c".
#pragma once

#include <string>
#include <string_view>

#include "outline/tree.h"

struct ListLine {
  std::string text;  // without its marks, addresses turned into links
  int depth = 0;     // 1 to 3 in a list
  bool numbered = false;
  bool plain = false;  // no entry: the lists stay open as they are, and the depth is theirs
};
// An address without the signs that end the sentence around it; a ")" belongs to "C_(language)" and not to "(see
// x.org)".
std::string_view WithoutSentence(std::string_view address);

// The open depth is that of the lists at the node's level.
ListLine ConvertListMarkupLine(const Node* node, std::string_view line, int openDepth);
