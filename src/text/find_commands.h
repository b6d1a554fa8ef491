// What is searched for and replaced in text panels.
#pragma once

#include "settings/panels.h"
#include "settings/stored_list.h"

// The edit panels have their own. All others share theirs with the trees, where a search goes on from a node's text.
struct Patterns {
  StoredList& find;
  StoredList& replace;
};
Patterns PatternsOf(const TabPage& slot);
