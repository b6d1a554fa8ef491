// The pages of an outline that is written as several of them, and how they are linked.
#pragma once

#include <string>

#include "outline/document.h"

struct PageLink {
  std::string page, caption;
  bool numbered = false;  // named after the document and the node's place among the content
};
PageLink GetSplitPageFileName(const Node* node);
PageLink GetNodeLinkAndCaption(const Node* node);  // a frame gives its source and what stands in it
