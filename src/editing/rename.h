// Giving a name another one wherever it is used: in titles, in source and, when wanted, in notes.
#pragma once

#include <string>
#include <string_view>

#include "outline/document.h"

enum class RenameScope {  // as the menu of the node input dialog counts them
  Node,                   // the selected one and what stands below it
  All,
  Class,
  ClassOnly,  // without the classes inside it
  Function,   // around it
  Following,  // from the node to the end of its siblings
  Previous,
};

struct Rename {
  std::string from, to;  // titles: of "marks[i]" and "points[i]" it is the marks that get another name
  bool isLeaf = false;   // a variable, not a function or class
  bool inTexts = true;
  RenameScope scope = RenameScope::Node;
  bool isInSource = false;  // both are what the row says behind its title: "x => x + 1"
};
// "_copy ()" would be a setting, and "_text ()" a text. A function that gets such a name keeps its source, as one that
// is typed does: "def _copy ()", "_copy(5) ()".
void SetProgramName(Node* node, const std::string& name);
// A class got another title: in Java, C# and C++ its constructors and its destructor are called like it.
void NameConstructors(const Node* type, std::string_view former);
// A mark beside the selection stands for the siblings between them, whatever the scope. How many nodes changed.
size_t RenameInScope(Document& document, const Rename& rename);
// "marks[i]" and "points[i]", but not "count" and "count: int".
bool ChangesOneName(const std::string& from, const std::string& to, int language);
// "while" over "if" and "return" over "f": no name, and so the row's own, whatever else is called like it.
bool ChangesStatement(const Node* node, const std::string& to);
// Whether the new head gives a name another one that others have to say, too: "x" of "map(x => x + 1)", which it
// declares, and "total" of "total(a) > 3" unless it calls another function now.
bool RenamesOthers(const Node* node, const std::string& newHead);
