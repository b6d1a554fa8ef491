// The colour of a node by its access and its signs. Each sign has a colour, and some signs come before others.
#pragma once

#include <array>
#include <cstdint>
#include <optional>

#include "outline/tree.h"

// 0xRRGGBB, as the settings give them.
struct SignColours {
  std::array<uint32_t, 14> signs = {};  // by bit
  uint32_t argumentLeaf = 0;
  uint32_t publicNode = 0, privateNode = 0, protectedNode = 0;
};

std::optional<uint32_t> GetAccessColor(const Node* node, const SignColours& colours);
int CountColorSigns(const Node* node);
// Of the sign at this place in the order, from 0. Counted: without those that CountColorSigns leaves out.
std::optional<uint32_t> GetSignColor(const Node* node, int place, bool counted, const SignColours& colours);

// Of the first sign.
uint32_t GetNodeSignColor(const Node* node, uint32_t missing, const SignColours& colours);
// Of the access, else of the last sign; black when there are more than three.
uint32_t GetNodeAttrColor(const Node* node, uint32_t missing, const SignColours& colours);
