// Opening files into a tree: outlines as its document, anything else as nodes of a new one.
#pragma once

#include <string>

#include "outline/document.h"

struct OpenTarget {
  int index = -1;                       // of the node to select
  std::string anonymousClassName = {};  // the document that a part called "anonymous" belongs to
};
// Asks whether the old document may go, which stays when the file can't be opened. False when nothing was opened.
bool OpenFileIntoTree(Document& document, const std::string& file, const OpenTarget& target = {});

// The lines of a file as the body of a node.
std::string ReadFileAsNodeText(Document& document, const std::string& file);
