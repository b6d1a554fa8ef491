// New nodes where the user works.
#pragma once

#include <string_view>
#include <vector>

#include "outline/document.h"

// Beside or below the selected node, and likewise for each node that the mark names with it; a "%d" in the title counts
// them. The first new one.
Node* AddNodes(Document& document, Place place, std::string_view title, std::string_view text = {});

// A single one, whose title is typed in its place.
void AddAndEdit(Document& document, Place place, std::string_view title = {});
bool WaitsForTitle(const Node* node);       // the node that was added so last, while nothing has been typed
bool IsSavedBut(const Document& document);  // for that node

// A node whose text is typed in its panel.
void AddTextNode(Document& document, Place place);

// Splits the node whose title is being edited, at the caret.
void SplitEditedNode(Document& document);
