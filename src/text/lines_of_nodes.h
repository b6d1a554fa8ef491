// Between the nodes of the document and the lines that they generated.
#pragma once

#include "outline/tree.h"

// Shows the source of a part that has one, in the second edit panel.
bool ShowPartDeclarationSource(const Node* node);
