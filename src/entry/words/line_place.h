// What the place of a line says about it: whether it is declared or called there, and in which language it is written.
#pragma once

#include <string_view>

#include "outline/next_line.h"

// What a typed line became.
struct EnteredLine {
  Node* node = nullptr;  // what the line is about; where it ends a block, that block
  Node* last = nullptr;  // the last of the nodes that it made
  bool opensBlock = false;
  bool isWhole = false;  // several lines were read as in a file

  static EnteredLine Of(Node* row) { return {row, row}; }
  LinePlace Next() const { return PlaceBehind(last); }  // where typing goes on
};

// The node whose lines stand below this one: the node itself, or the class around a "public:" or "#if".
Node* OwnerOfLines(Node* parent);
// Whether "show ()" typed below the row is declared there, as in a class; in a function it is called.
bool IsDeclaredBelow(const Node* parent);
// Whether the arguments below the row are what a routine takes. A call is given what others declare.
bool DeclaresArguments(const Node* row);
// Whether "size" below the node is a name alone, as in an enumeration or a list of values; elsewhere it is called.
bool HoldsNames(const Node* owner);

// Whether a node of a style sheet is a rule, which holds properties: "color: red".
bool IsRuleNode(const Node* owner);
// Whether a name below the node can be that of a rule: "h1, .menu > li". Within a rule only what can't be a property is
// another one: "&:hover".
bool MayNameRule(std::string_view name, const Node* owner);

// "function f(a)" and "class B" of a script: they declare what they name wherever they stand.
bool IsDefinitionOfScript(std::string_view line, int language);
// Whether nothing but a block can follow the line: "function f(a)", "try", "catch (e)".
bool NeedsBlock(std::string_view line, int language);
// Whether a line is done at the top of a script, as all lines are there that declare nothing.
bool IsCalledAtTop(std::string_view line, const Node* owner, int language);
