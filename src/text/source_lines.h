// Between the nodes of the document and the lines that they generated.
#pragma once

#include "outline/tree.h"

// Shows the source of a part that has one, in the second edit panel.
bool ShowPartDeclarationSource(const Node* node);

// The number of the first line of the shown source, less one: of a part it may count on from the whole source.
int& SourceLineOffset();
