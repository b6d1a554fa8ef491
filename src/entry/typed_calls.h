// Typed calls and assignments as nodes: "p = obj.find(1)" becomes the call's object, the call and the variable that
// takes its value; a list of parameters becomes the nodes below their function.
#pragma once

#include <string>
#include <string_view>

#include "base/languages.h"
#include "entry/item_choice.h"

// "a, b" as nodes of the chosen kind; each gets the text. The last of them.
Node* AddTypedItemList(Place place, Node* anchor, std::string_view items, std::string_view text,
                       const ItemChoice& choice);

// The parameters, base classes or thrown classes of a new node, below it: "a, b throws E", "Shape implements Drawable".
void AnalyzeTypedArguments(Node* parent, std::string_view arguments, const ItemChoice& choice);

struct TypedCall {
  std::string title;        // as it was typed
  std::string text;         // of the node that it names
  bool mayReplace = false;  // a title without a value may rename the anchor
  Place place = Place::After;
};
// Beside or below the anchor. The node that was named, which may be the anchor itself.
Node* DeconstructTypedCall(Node* anchor, const TypedCall& call, ItemChoice choice);
