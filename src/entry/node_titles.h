// Titles of new nodes, put together from what was typed and what was there.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "outline/tree.h"

// " $ &": the signs in the order in which the node input dialog shows them.
std::string GetItemDlgSignSuffix(uint32_t signs);

// Name and kind of the first title with the signs of both. With keepVirtual a virtual second one makes it virtual.
std::string MergeNodeTitles(std::string_view first, std::string_view second, bool keepVirtual = false);

// " // " and the attached text, or its first line alone with " ..." behind it.
std::string GetNodeTextAsComment(const Node* node, bool cutAtBreak = false);
