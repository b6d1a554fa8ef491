// A typed statement has to come back as it was typed. What the conversion made of it is written as source and compared;
// where that says something else, one node takes its place that holds the statement word by word. Whole lines are
// compared behind that (entry/verbatim.h).
#pragma once

#include <string_view>

#include "outline/tree.h"

// The nodes from first to last were made of the statement. The node that stands for it from now on, or null: they are
// right as they are.
Node* ReplaceUnlessAsTyped(Node* first, Node* last, std::string_view statement, bool opensBlock);
