// What stands before a row of a tree: the node is marked, or a drag would put its nodes there.
#pragma once

#include <cstdint>

enum class StateMark : int8_t { None, Marked, DropBefore, DropBehind, DropLeft, DropRight, DropChild };
