// New nodes where the user works.
#pragma once

#include <string_view>

#include "outline/document.h"

// Its title is typed in its place.
void AddAndEdit(Document& document, Place place, std::string_view title = {});
bool WaitsForTitle(const Node* node);       // the node that was added so last, while nothing has been typed
bool IsSavedBut(const Document& document);  // for that node

// A node whose text is typed in its panel.
void AddTextNode(Document& document, Place place);

// Splits the node whose title is being edited, at the caret.
void SplitEditedNode(Document& document);
