// Which name a source expression is about.
#pragma once

#include <string>
#include <string_view>

// The first variable of an expression; literals, types and names alone in parentheses are none.
struct Variable {
  std::string name;                                                     // empty: there is none
  size_t start = std::string_view::npos, end = std::string_view::npos;  // of the last name looked at
  bool isAlone = false;                                                 // that name, in parentheses
  explicit operator bool() const { return !name.empty(); }
};
Variable FindFirstVariable(std::string_view text, int language, bool skipNested = false);

// The name that a statement or value begins with, its marks, members and increments included.
struct CallHead {
  bool isWhole = false;  // the whole text is this name
  std::string name;      // empty: it begins with no name
  std::string group;     // "(1, 2)" right behind the name
  std::string rest;      // what follows the name, or the group if there is one
};
CallHead ParseCallHead(std::string_view text, int language);
// "next" can be taken out of "next + 1" and put back later, but not out of "next+1" or "(size)next": the outline would
// read "+1" and "(size)" as values of their own. "next().name" is easier to read as a whole.
bool LeavesPlace(std::string_view rest, int language);
