// Replacing a document: the question whether the old one is to be saved, and the empty one that follows.
#pragma once

#include <string>

#include "outline/document.h"

// Asks whether a changed document is to be saved, and saves it; a "no" is asked once more. False: the user wants to
// keep it open.
bool ConfirmSaveTree(Document& document);

// May the document be replaced? Only the main tree asks.
bool CanReplaceDocument(Document& document);

// Commands of the trees act on the text panel while that is what the user works in.
bool IsTextPanelActive();

// The tree becomes an empty document of that name. Asks nothing.
void NewDocument(Document& document, const std::string& file);
