#include "editing/branches.h"

#include <algorithm>

#include "editing/edit.h"
#include "editing/program/operand.h"
#include "outline/node_kinds.h"
#include "outline/node_walk.h"
#include "srcgen/source_lines.h"

std::vector<Node*> WithBranches(const std::vector<Node*>& rows) {
  Node* const last = LastDependent(rows.front(), rows.back());
  return last == rows.back() ? rows : SiblingsBetween(rows.front(), last);
}

std::vector<std::vector<Node*>> EachWithBranches(const std::vector<Node*>& rows) {
  std::vector<std::vector<Node*>> groups;
  for (Node* row : rows) {
    const bool isTaken = !groups.empty() && std::ranges::count(groups.back(), row) > 0;
    if (!isTaken) groups.push_back(WithBranches({row}));
  }
  return groups;
}

void KeepBranchesTogether(const std::vector<Node*>& rows, Place place) {
  if (rows.empty()) return;
  const Node* const before = GetPrevCodeSibling(rows.front());
  Node* const next = GetNextCodeSibling(rows.back());
  const bool areRemarks = before && GetNextCodeSibling(before) == next;  // which may stand there
  if (!before || !next || areRemarks || !IsBranchOf(next, before) || IsBranchOf(rows.front(), before)) return;
  if (place == Place::Before && IsBranchOf(next, rows.back())) return;
  MoveNodes(rows, Place::After, LastBranchOf(next));
}

void MoveOverStatement(Node* row, bool up) {
  const Node* const before = GetPrevCodeSibling(row);
  const bool isBranch = kContinuations(KeywordOf(row)) || (before && IsBranchOf(row, before));
  const std::vector<Node*> rows = isBranch ? std::vector{row} : WithBranches({row});
  Node* const over = up ? row->PrevSibling() : rows.back()->NextSibling();
  if (!over) return;
  MoveNodes(rows, up ? Place::Before : Place::After, isBranch ? over : up ? FirstBranchOf(over) : LastBranchOf(over));
}
