// Filters that change the tree.
#pragma once

#include "text/filters.h"

// What the filter makes of the panel's text becomes nodes behind the selected one. The panel keeps its text.
void FilterPanelToNodes(const Filter& filter, const FilterEntry& entry);
// Rules change the names, types and texts of the selected nodes; a program writes the whole outline anew.
void FilterTree(const Filter& filter, const FilterEntry& entry);
