// Lines that are typed over rows, and what they were typed over (FormerRows, outline/document.h). Whoever corrects a
// slip types over the rows that were there before it: these come back first, and corrected_row.h has the right line.
#pragma once

#include <string>
#include <string_view>

#include "outline/document.h"

// A sign is missing, too many or another one, or two of them are swapped.
bool IsSlip(std::string_view line, std::string_view meant);
// Brings the former rows back, where this line corrects the one that was typed over them.
bool TakeBackSlip(Node* row, std::string_view line);

// Keeps the rows in whose place the line comes.
class TypedOver {
 public:
  TypedOver(Node* row, std::string_view line);
  ~TypedOver();
  TypedOver(const TypedOver&) = delete;

 private:
  TypedOver(Node* row, std::string_view line, Node* first, Node* last);  // with its marks and branches

  FormerRows former_;
  std::string block_;  // below the row
  const NodeRef before_, behind_;
  const int neighbours_;  // of which none may go
};
