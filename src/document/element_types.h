// What the document type of a page or data file allows: "!ELEMENT" and "!ATTLIST" nodes, in the outline of the DTD that
// "!DOCTYPE" names ("book.pat" for "book.dtd", beside the document) or else below that node.
#pragma once

#include <string>
#include <vector>

#include "outline/document.h"

struct ElementType {
  std::vector<std::string> elements;  // that may stand in it, in the order of its content model
  std::vector<std::string> attributes;
};
ElementType FindElementType(const Document& document, const std::string& element);
