// What the node input dialog's buttons and boxes stand for, as plain data: the kind of the new node and its signs. The
// boxes influence each other, and they do so in the same way whether a user clicks them or a typed line sets them.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "outline/tree.h"

enum class TrunkKind : uint8_t { Class, Func, Virtual };

struct EntryState {
  bool leaf = false;
  TNodeKind direction = nkOut;  // of a leaf: in, out or in/out
  TrunkKind trunk = TrunkKind::Func;
  uint32_t signs = 0;
  bool isCall = false;
  bool hasComment = false;  // the line was or carried a comment
  bool opensBlock = false;  // what follows belongs into the new node
  bool kindLocked = false;  // the signs leave no choice of a kind

  TNodeKind Kind() const;
  bool Has(TNodeSigns sign) const { return signs & sign; }
  void SetKind(TNodeKind kind);
  void MakeTrunk(TrunkKind kind) { leaf = false, trunk = kind; }
  void MakeLeaf(TNodeKind kind) { leaf = true, direction = kind; }

  // Other signs that exclude this one go, and some signs fix the kind.
  void SetSign(TNodeSigns sign, bool on, int language);
  void ClearSigns(int language);

  bool operator==(const EntryState&) const = default;
};

// What the dialog offers again: a text with the state that it was entered with.
struct HistoryEntry {
  std::string text;
  EntryState state;
  std::string source = {};    // the statement that it was taken from, when it is a whole one
  bool standsBehind = false;  // "z = 2" of "if (x) y = 1; z = 2": it is none of the block's
  bool isPartOfNext = false;  // the source of an entry behind it says the same
};
