// Lines that go on with a block, or end a part of it: "else", "catch", "case 2:". Where they stand.
#pragma once

#include <string_view>

#include "entry/line_place.h"

// "case 1:" and "public:" end with the next one, or with the block around them.
bool IsOpenLabel(const Node* node);

// "when" and the "rescue" of a method have no end of their own, where words end the blocks.
bool EndsWithBlockAround(const Node* branch);

// "} else {" and "} catch (E e) {" can go on with it.
bool HasBranches(const Node* block);

// Behind which row a line stands that was meant to stand behind this one. "else" behind the last statement of an "if"
// ends that block, and nothing but its branches may stand between "if" and its "else".
Node* RowBefore(Node* selected, std::string_view line);
// The same for a place, also for a line below a statement that has no block, or below the "if" that it goes on with.
LinePlace PlaceOfStatement(LinePlace at, std::string_view line);
