// Where the next line goes on behind one that was typed as source: below the head of a block, behind the block that has
// ended. Whoever adds a node by hand asks here, until another node is selected or the outline changes.
#pragma once

#include "outline/tree.h"

struct LinePlace {
  Place place = Place::After;
  Node* anchor = nullptr;

  bool IsBelow() const { return place == Place::LastChild || place == Place::FirstChild; }
  Node* Parent() const { return IsBelow() ? anchor : anchor->Parent(); }
  Node* Before() const {  // the sibling that it will follow, or null
    return place == Place::LastChild ? anchor->LastChild()
           : place == Place::After   ? anchor
           : place == Place::Before  ? anchor->PrevSibling()
                                     : nullptr;
  }
};

// The row of the line is selected by now.
void GoOnTypingAt(LinePlace place, bool mayBeBelow = false);
// For who asks for a place below the row that is where the row can hold it. Without an anchor: typing goes on nowhere.
LinePlace PlaceOfTyping(const Tree& tree, bool isBelow = false);
