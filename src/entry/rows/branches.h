// Where a line stands that goes on with a block or ends a part of it: "else", "catch", "case 2:".
#pragma once

#include <string_view>

#include "entry/words/line_place.h"

// Whether the node is a label: what stands below "case 1:" and "public:" ends with the next label, or with the block
// around them.
bool IsOpenLabel(const Node* node);

// Whether "} else {" or "} catch (E e) {" can go on with the block.
bool HasBranches(const Node* block);

// The row behind which a line stands that was meant to stand behind the selected one. "else" behind the last statement
// of an "if" ends that block, and nothing but its branches may stand between "if" and its "else".
Node* RowBefore(Node* selected, std::string_view line);
// The innermost of the blocks around the row, up to the outer one, that the line is a branch of: "else" behind "if (a)
// if (b) c();". Without one the outer block.
Node* BlockOfBranch(Node* row, Node* outer, std::string_view line);
// Where a line stands that was meant for this place. Besides what RowBefore says, a line that was typed below a
// statement without a block, or below the "if" that it goes on with, stands behind that.
LinePlace PlaceOfStatement(LinePlace at, std::string_view line);
