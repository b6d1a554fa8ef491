// An "if" and its "else" are rows of their own, and stay together whatever is added, moved or taken out beside them. So
// do "@Test" and its method.
#pragma once

#include <vector>

#include "outline/tree.h"

// Siblings with the "@Test" and "[Fact]" that stand before the first.
std::vector<Node*> WithDecorators(const std::vector<Node*>& rows);
// The same with the branches that can't stand without them: what goes along when rows are moved or taken out.
std::vector<Node*> WithBranches(const std::vector<Node*>& rows);
std::vector<std::vector<Node*>> EachWithBranches(const std::vector<Node*>& rows);

// Rows that have come between a block and its branch go behind that, unless they are branches too, and those between a
// class and its bases go behind these. Only a query that
// was put before a clause may be there to take it: "delete from people" before "where id = 3".
void KeepBranchesTogether(const std::vector<Node*>& rows, Place place);

// Moves a row with its branches over the statement before or behind it. A branch alone changes places with its
// neighbour.
void MoveOverStatement(Node* row, bool up);
