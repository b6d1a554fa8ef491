// The attributes of a page's element: its out nodes, then its own head.
#pragma once

#include <string>

#include "srcgen/run.h"

struct TagAttributes {
  std::string text;      // "href=\"a.html\" target=main"
  Node* next = nullptr;  // the sibling behind the last of them, where the element's content begins
};
struct TagAttributeRules {
  bool headIsComment = false;  // with TagsAttrAsComment the element's own head is left out
  bool scriptOnly = false;     // language, source and type, and what has the sign "*"
  const Node* end = nullptr;   // the first child that is no attribute any more
};
TagAttributes MakeTagAttributes(GenerationRun& run, Node* element, TagAttributeRules rules = {});
