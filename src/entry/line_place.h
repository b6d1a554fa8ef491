// Where a line of source goes, and what its place says about it.
#pragma once

#include <string_view>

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

// What a line became.
struct EnteredLine {
  Node* node = nullptr;  // that the line is about; of one that ends a block, what it ended
  Node* last = nullptr;  // of the nodes that it made
  bool opensBlock = false;

  LinePlace Next() const {
    if (opensBlock) return {Place::LastChild, node};
    return {last->Parent() ? Place::After : Place::LastChild, last};  // behind one "}" too many stands the root
  }
};

// What holds the nodes below this one; within a "public:" that holds members, the class.
Node* OwnerOfLines(Node* parent);
// What stands in a function is called there, elsewhere it is declared.
bool HoldsDeclarations(const Node* owner);
// At the top of a script a function is called unless a word declares it.
bool IsCalledAtTop(std::string_view line, const Node* owner, int language);
// Of a line typed below the owner: pages hold scripts, and texts hold notes for other languages.
int LanguageOfLine(const Node* owner, int language);
int LanguageOfLine(LinePlace at);
