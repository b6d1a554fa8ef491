// The keys that a tree handles itself, behind those of the menus.
#pragma once

#include "outline/document.h"
#include "platform/control.h"

// True when the key was taken; what is left belongs to the tree view or to its title editor.
bool HandleTreeKey(Document& document, const KeyPress& press);

// The title editor goes on to the node above or below and keeps its caret.
void EditNeighbour(Document& document, bool forward, bool amongSiblings = false);
