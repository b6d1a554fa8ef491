// Where a line of source goes, and what its place says about it.
#pragma once

#include <string_view>

#include "editing/typing_place.h"

// What a line became.
struct EnteredLine {
  Node* node = nullptr;  // that the line is about; of one that ends a block, what it ended
  Node* last = nullptr;  // of the nodes that it made
  bool opensBlock = false;
  LinePlace next = {};      // where typing goes on, if it is known
  bool awaitsBody = false;  // its lines may follow without a brace

  LinePlace Next() const {
    if (next.anchor) return next;
    if (opensBlock) return {Place::LastChild, node};
    return {last->Parent() ? Place::After : Place::LastChild, last};  // behind one "}" too many stands the root
  }
};

// What holds the nodes below this one; within a "public:" or "#if" that holds members, the class.
Node* OwnerOfLines(Node* parent);
// What stands in a function is called there, elsewhere it is declared.
bool HoldsDeclarations(const Node* parent);
// "RED" in an enumeration, "size" in a list of values: nothing is called there.
bool HoldsNames(const Node* owner);
// Of a style sheet: "h1, .menu > li" is a rule, but in another one only what can't be a property: "&:hover".
bool MayNameRule(std::string_view name, const Node* owner);
bool IsRuleNode(const Node* owner);  // which holds "color: red"
// "function f(a)" and "class B" of a script declare what they name wherever they stand.
bool IsDefinitionOfScript(std::string_view line, int language);
// Those and "try", "catch (e)": nothing else than a block can follow them.
bool NeedsBlock(std::string_view line, int language);
// At the top of a script a function is called unless a word declares it.
bool IsCalledAtTop(std::string_view line, const Node* owner, int language);
// Of a line typed below the owner: pages hold scripts, and texts hold notes for other languages.
int LanguageOfLine(const Node* owner, int language);
int LanguageOfLine(LinePlace at);
