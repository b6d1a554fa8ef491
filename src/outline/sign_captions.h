// What the sign characters mean for a node, as the attribute menu and the node input dialog name them.
#pragma once

#include <string_view>

#include "outline/tree.h"

// The caption of a sign, 0 to 12; empty: it means nothing there. Without a node the caption covers all uses.
std::string_view GetAttributeCaption(int sign, const Node* node, int language);

// For the node that the dialog is about to make.
std::string_view GetDialogAttributeCaption(int sign, TNodeKind kind, bool isInterface, int language);
