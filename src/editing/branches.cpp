#include "editing/branches.h"

#include <algorithm>

#include "editing/edit.h"
#include "editing/program/operand.h"
#include "outline/declarations.h"
#include "outline/next_line.h"
#include "outline/node_kinds.h"
#include "outline/node_language.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "srcgen/source_lines.h"

static bool IsDecorated(const Node* row) { return !IsDecorator(row) && !IsCommentLikeNode(row); }

std::vector<Node*> WithDecorators(const std::vector<Node*>& rows) {
  if (!IsDecorated(rows.front())) return rows;
  std::vector<Node*> all = SiblingsBetween(FirstDecoratorOf(rows.front()), rows.front());
  all.insert(all.end(), rows.begin() + 1, rows.end());
  return all;
}

std::vector<Node*> WithBranches(const std::vector<Node*>& rows) {
  std::vector<Node*> all = WithDecorators(rows);
  Node* const last = LastDependent(rows.front(), rows.back());
  while (all.back() != last) all.push_back(all.back()->NextSibling());
  return all;
}

std::vector<std::vector<Node*>> EachWithBranches(const std::vector<Node*>& rows) {
  std::vector<std::vector<Node*>> groups;
  for (Node* row : rows) {
    const bool isTaken = !groups.empty() && std::ranges::count(groups.back(), row) > 0;
    if (!isTaken) groups.push_back(WithBranches({DecoratedBy(row)}));
  }
  return groups;
}

void KeepBranchesTogether(const std::vector<Node*>& rows, Place place) {
  if (rows.empty()) return;
  Node* base = rows.back()->NextSibling();
  const Node* const first = rows.front()->PrevSibling();
  if (NamesBase(base) && !NamesBase(rows.front()) && (!first || NamesBase(first))) {
    while (NamesBase(base->NextSibling())) base = base->NextSibling();
    MoveNodes(rows, Place::After, base);
    return;
  }
  Node* const before = GetPrevCodeSibling(rows.front());
  Node* const next = GetNextCodeSibling(rows.back());
  if (next && IsDecorator(before) && IsDecorated(rows.back())) {
    MoveNodes(rows, place,
              place == Place::Before ? FirstDecoratorOf(GetPrevCodeSibling(rows.front())) : DecoratedBy(next));
    return;
  }
  const bool areRemarks = before && GetNextCodeSibling(before) == next;  // which may stand there
  if (!before || !next || areRemarks || !IsBranchOf(next, before) || IsBranchOf(rows.front(), before)) return;
  if (place == Place::Before && GetNodeLanguage(next) == kSQL && IsBranchOf(next, rows.back())) return;
  MoveNodes(rows, Place::After, LastBranchOf(next));
}

void MoveOverStatement(Node* row, bool up) {
  const Node* const before = GetPrevCodeSibling(row);
  const bool isBranch = kContinuations(KeywordOf(row)) || (before && IsBranchOf(row, before));
  const std::vector<Node*> rows = isBranch ? std::vector{row} : WithBranches({row});
  Node* over = up ? rows.front()->PrevSibling() : rows.back()->NextSibling();
  if (!over) return;
  if (!isBranch) over = up ? FirstDecoratorOf(FirstBranchOf(over)) : LastBranchOf(DecoratedBy(over));
  MoveNodes(rows, up ? Place::Before : Place::After, over);
}
