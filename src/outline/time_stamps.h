// The time at the end of an entry's text, in pages that are written like a diary.
#pragma once

#include <string>

#include "outline/tree.h"

struct EntryTimeStamp {
  std::string text, digits;   // empty: it has none
  Node* missingIn = nullptr;  // the node whose text lacks it
};
EntryTimeStamp GetNodeTextTimeStamp(Node* node);
