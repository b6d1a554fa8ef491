// The time at the end of an entry's text, in pages that are written like a diary.
#pragma once

#include <string>

#include "outline/tree.h"

struct EntryTimeStamp {
  bool complete = false;  // a stamp was found, or none belongs there
  std::string text, digits;
  Node* missingIn = nullptr;  // the node whose text lacks it
};
// With insertMissing an entry without a "_text" gets one.
EntryTimeStamp GetNodeTextTimeStamp(Node* node, bool insertMissing);
