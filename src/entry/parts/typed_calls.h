// Typed calls and assignments as nodes: "p = obj.find(1)" becomes the call's object, the call and the variable that
// takes its value; a list of parameters becomes the nodes below their function.
#pragma once

#include <string>

#include "entry/words/entry_state.h"

struct TypedCall {
  std::string title;        // as it was typed
  std::string text;         // of the node that it names
  bool mayReplace = false;  // a title without a value may rename the anchor
  Place place = Place::After;
};
// Makes these nodes beside or below the anchor. Returns the one that the call names, which may be the anchor itself.
Node* DeconstructTypedCall(Node* anchor, const TypedCall& call, EntryState choice);
