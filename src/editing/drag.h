// Nodes that are dragged with the mouse: within the main tree, and from the side trees into it.
#pragma once

#include <string_view>
#include <vector>

#include "outline/document.h"
#include "platform/tree_view.h"

// The keys held now say what comes along: with Shift or Ctrl all siblings that follow.
bool StartNodeDrag(Document& source, Node* node);
// Marks where the nodes would go. False: not there.
bool DragNodesOver(const TreeDrop& drop);
void DropNodes(const TreeDrop& drop);
Node* DraggedNode();                // null without a drag
std::vector<Node*> DraggedNodes();  // with what comes along; none without a drag
void EndNodeDrag();                 // takes the mark away

// On the tab of a page: a file that the node names is shown there, else the nodes are copied into its text or tree.
bool MayDropOnPage(std::string_view page);
void DropOnPage(std::string_view page);
