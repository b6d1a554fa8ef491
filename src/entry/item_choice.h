// What a user chose for a new node beside its text: the kind and the signs of the node input dialog.
#pragma once

#include <cstdint>

#include "outline/tree.h"

struct ItemChoice {
  TNodeKind kind = nkFunc;
  uint32_t signs = 0;
  bool isCall = false;              // "call/new" is offered and checked
  bool isConverted = false;         // the text was made of a line of source
  bool commaSeparates = true;       // several items in one text
  bool closedWithModifier = false;  // Ctrl or Shift was held: the text is to stay as it is

  bool IsLeaf() const { return kind <= nkInOut; }
};
