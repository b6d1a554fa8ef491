// Replacing a document: the question whether the old one is to be saved, and the empty one that follows.
#pragma once

#include <string>

#include "outline/tree_context.h"

// Asks whether a changed document is to be saved, and saves it. False: the user wants to keep it open. With askDiscard
// a "no" is asked once more.
bool ConfirmSaveTree(TreeContext& context, bool askDiscard);

// May the document be replaced? Only the main tree asks.
bool CanReplaceDocument(TreeContext& context);

// The tree becomes an empty document of that name. Asks nothing.
void NewDocument(TreeContext& context, const std::string& file);
