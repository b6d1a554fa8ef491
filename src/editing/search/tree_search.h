// Looking through an outline for nodes whose name, text or title matches.
#pragma once

#include <string>
#include <vector>

#include "outline/document.h"

// Nodes that are passed over with all that stands below them.
struct PassedOver {
  bool folded = false;  // what a folded node hides; not the node itself
  bool excluded = false;
  bool commentedOut = false;
  bool styleSheets = false;  // of a text, whose rows are none of its titles
};

PassedOver& FilterOfSearch();  // the keys that closed the search prompt last hold for the next steps too

struct TreeSearch {
  std::string pattern;
  bool eachWord = false;
  PassedOver skip;
};
struct FoundNode {
  Node* node = nullptr;
  bool inBody = false;
  explicit operator bool() const { return node != nullptr; }
};
FoundNode FindBehind(const TreeSearch& search, Node* from);
std::vector<Node*> FindAllBehind(const TreeSearch& search, Node* from);
bool Occurs(const std::string& pattern, const Tree& tree);  // anywhere, also in the root
FoundNode FindBefore(const TreeSearch& search, Node* from);

// Who looks through a part of the tree says what stands behind it: that may be passed over itself.
Node* NextSearched(Node* node, const PassedOver& skip, const Node* end = nullptr);

// From the text of the selected node on, where the user looked last: the tree has the focus then, or the text of the
// node that was found. Says when there is none.
bool SearchOn(Document& document, bool backward);
