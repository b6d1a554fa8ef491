// Data nodes: an out node declares or sets a variable, an in node uses one, an in/out node changes one.
#pragma once

#include <string>
#include <string_view>

#include "srcgen/run.h"

// The head of a data node: "(a, b)" and the like belong to the name, then come type and value.
struct DataHead {
  std::string suffix;
  std::string text;  // what is left; two blanks in front make it a value without a type
};
DataHead SplitDataHead(const Node* node);

// An in node, or another one with the sign "!", that only serves the statement behind it writes nothing itself.
bool ConsumedByFollower(const Node* node);
bool IsWrittenByFollower(const Node* call);  // so are calls whose value it takes
// Nor does an object for that statement, or one that is still to be written: nobody gives a class arguments for
// nothing.
bool IsObjectForFollower(const Node* node);
// "f(2)" and "\"a\"", beside which no other value can stand, but not "+ 1", "a +", "new" or "(int)".
bool IsWholeValue(std::string_view value, int language);
// "int n = 5" with "show()" below it, which is no part of that value and follows it.
bool IsWholeAbove(const Node* data);
// "+ 1", "> 0" and "(int)" say what is done with the name.
bool IsOperationOn(std::string_view head, int language);
bool TakesNewObject(const Node* node);  // "new () // int[3]" before "p (out) // int *"
// Of the data before it. Directives and the elements of a list stand for themselves.
bool TakesOperand(const Node* node);

// How a language counts up and down by one.
struct Increments {
  std::string_view up = "++", down = "--";
  bool fromOne = true;  // "+ 1" is one of them, not a value
};
// "++", "+= 5": what an in/out node does to its variable.
std::string MakeUpdate(GenerationRun& run, Node* node, const std::string& name, DataHead head, bool isInline,
                       const Increments& increments = {});

// Blanks between the parts of a declaration: one, or with IndentAtAssign up to the next stop.
std::string PadAfter(const GenerationRun& run, const Node* node, std::string_view text, bool isInline = false);

// Whether the data node declares its variable, judged by its head and its place.
bool IsDeclaringNode(Node* node, bool inCatch = true);

// "Point" to "point", "list" to "alist"; what would be a word of the language to "aDefault".
std::string MakeInstanceName(std::string_view typeName, int language);
