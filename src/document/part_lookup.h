// The outlines that a document is split into: "stack.pat" beside it defines the class stack, "stack_push.pat" its
// member push.
#pragma once

#include <optional>
#include <string>

#include "outline/tree.h"

// The existing file that defines the node. A node that refers to another file names it itself; requireExisting is asked
// only there.
std::string FindPartFileOfNode(const Node* node, bool requireExisting = true);

std::string GetPartFileName(const Node* node);  // that one, or else the file that would define the node

// The nodes of a part as text, without what only ties it to its parent document. Nothing, after a message, when the
// file can't be read.
std::optional<std::string> ReadPartFileText(const std::string& file, bool whole = false);
