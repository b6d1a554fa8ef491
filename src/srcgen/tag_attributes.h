// The attributes of a page's element: those that stand below it, then its own head.
#pragma once

#include <string>

#include "srcgen/run.h"

struct TagAttributes {
  std::string text;      // "href=\"a.html\" target=main"
  Node* next = nullptr;  // the sibling behind the last of them, where the element's content begins
};
struct TagAttributeRules {
  bool headIsComment = false;  // with TagsAttrAsComment the element's own head is left out
  bool scriptOnly = false;     // those of a script, whose other out nodes are variables
  const Node* end = nullptr;   // the first child that is no attribute any more
};
// An out node; also "class ()" with a quoted value behind two blanks, and a part of such nodes.
bool IsTagAttribute(const Node* node);
TagAttributes MakeTagAttributes(GenerationRun& run, Node* element, TagAttributeRules rules = {});
