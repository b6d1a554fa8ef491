#include "outline/node_colour.h"

#include "outline/document.h"
#include "outline/node_kinds.h"

namespace {

constexpr int kSignColorOrder[] = {8, 0, 12, 1, 2, 10, 3, 9, 4, 7, 5, 6, 11, 13};
enum Bit {
  kPrivate = 1,
  kProtected = 2,
  kFinal = 3,
  kArgument = 5,
  kThrows = 6,
  kTrans = 7,
  kInterface = 10,
  kPublic = 12
};
constexpr uint32_t kPascalProperty = 0x669900;

bool HasBit(const Node* node, int bit) { return node->rec.signs >> bit & 1; }

// On a class these two say what it is, not how it is coloured; so does "%" on an argument.
bool IsCounted(const Node* node, int bit) {
  if (bit == kInterface || bit == kThrows) return !IsClassNode(node);
  return bit != kFinal || !IsArgumentNode(node);
}

uint32_t ColourOf(const Node* node, int bit, const SignColours& colours) {
  if (bit != kArgument) return colours.signs[bit];
  return IsLeafNode(node) ? colours.argumentLeaf : colours.signs[kThrows];
}

}  // namespace

std::optional<uint32_t> GetAccessColor(const Node* node, const SignColours& colours) {
  if (IsInterfaceLeafNode(node)) return std::nullopt;
  if (IsPublicNode(node)) return colours.publicNode;
  if (IsPrivateNode(node)) return colours.privateNode;
  return IsProtectedNode(node) ? std::optional(colours.protectedNode) : std::nullopt;
}

int CountColorSigns(const Node* node) {
  int count = 0;
  for (int bit = 0; bit < 14; ++bit) count += HasBit(node, bit) && IsCounted(node, bit);
  return count - (HasBit(node, kThrows) && HasBit(node, kTrans) && count > 0);
}

std::optional<uint32_t> GetSignColor(const Node* node, int place, bool counted, const SignColours& colours) {
  if (IsInterfaceLeafNode(node)) return std::nullopt;
  int at = 0;
  for (const int bit : kSignColorOrder) {
    if (!HasBit(node, bit) || bit == kPrivate || bit == kProtected || bit == kPublic) continue;
    if ((bit == kArgument && !HasSpareSign(node)) || (bit == kTrans && IsTemplateLeafNode(node))) continue;
    if (counted && !IsCounted(node, bit)) continue;
    if (at++ == place) return ColourOf(node, bit, colours);
  }
  return std::nullopt;
}

uint32_t GetNodeSignColor(const Node* node, uint32_t missing, const SignColours& colours) {
  if (IsInterfaceLeafNode(node) || node->rec.signs == 0) return missing;
  // In Java a function is public unless it says otherwise, so the missing sign is the remarkable one.
  const bool inverted = IsFuncOrVirtualNode(node) && IsJavaLanguage(GetTreeLanguage(node));
  for (const int bit : kSignColorOrder) {
    if (HasBit(node, bit) == (bit == kPublic && inverted)) continue;
    if ((bit == kArgument && !HasSpareSign(node)) || (bit == kTrans && IsInOutNode(node))) continue;
    return ColourOf(node, bit, colours);
  }
  return missing;
}

uint32_t GetNodeAttrColor(const Node* node, uint32_t missing, const SignColours& colours) {
  if (const auto access = GetAccessColor(node, colours)) return *access;
  const int count = CountColorSigns(node);
  if (count == 0) return missing;
  if (count > 3) return 0;
  if (count == 1 && IsTransNode(node) && IsPascalLanguage(GetTreeLanguage(node))) return kPascalProperty;
  return GetSignColor(node, count - 1, true, colours).value_or(missing);
}
