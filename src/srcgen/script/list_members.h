// What stands below a list, a dictionary or an object in the outline's own notation: "size (out) // 5" is its member
// "size: 5". Elements that were typed as the language writes them stay as they are.
#pragma once

#include <string>

#include "srcgen/generator.h"

// "a.map do |x| end.join": the steps stand within, and ".join" behind them. The place of the "end"; npos: there is
// none.
size_t FindEndOfSteps(std::string_view head);

bool HoldsMembersOrItems(const Node* owner);  // no statements
bool HoldsClass(const Node* owner);           // "module.exports = class Clock {" with its members below
bool HasNextElement(const Node* element);
// Nothing for a node that is no such member.
std::string MakeMember(const GenerationRun& run, const Node* node);
// The bracket that a value opens: "[" when what stands below it has no names.
char BracketOf(const Node* value, int language);
