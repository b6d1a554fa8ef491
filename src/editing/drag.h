// Nodes that are dragged with the mouse: within the main tree, and from the side trees into it.
#pragma once

#include "outline/document.h"
#include "platform/tree_view.h"

// The keys held now say what comes along: with Shift or Ctrl all siblings that follow.
bool StartNodeDrag(Document& source, Node* node);
// Marks where the nodes would go. False: not there.
bool DragNodesOver(const TreeDrop& drop);
void DropNodes(const TreeDrop& drop);
void EndNodeDrag();  // takes the mark away
