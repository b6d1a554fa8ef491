// Lines are remembered as they were typed (TypedLines, outline/document.h): retyped/read_again.h reads them once more.
#pragma once

#include "outline/document.h"
#include "outline/next_line.h"

// The place in which lines are typed that nobody remembers yet.
TypedLines TypedFrom(LinePlace at);

// Remembers what is typed for a place.
class TypedAt {
 public:
  explicit TypedAt(LinePlace at);                             // before its rows are there
  void Remember(std::vector<LineAsTyped> typed, Node* last);  // behind which typing goes on
  void RememberAll(const std::string& lines, Node* last, bool isWhole = true);

 private:
  Document& document_;
  TypedLines begun_;           // with the line, if it goes on with no other
  size_t known_ = size_t(-1);  // else those that it goes on with, in the document
  int32_t out_ = 0;
  size_t heldIn_ = size_t(-1), held_ = 0;  // a slip that stands before the place, and may go on there
  bool hasBefore_;                         // there is a row before the place, which the line may change
};
