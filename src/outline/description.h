// What a document says about itself in the root's text, behind the header that the program keeps there.
#pragma once

#include <string>

#include "outline/tree.h"

struct Description {
  std::string title;  // the first paragraph in one line, or the first line alone
  std::string rest;
};
Description GetDocumentDescription(const Tree& tree, bool paragraph = true);
