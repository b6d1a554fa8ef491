// What the node input dialog's buttons and boxes stand for, as plain data: the kind of the new node and its signs. The
// boxes influence each other, and they do so in the same way whether a user clicks them or a typed line sets them.
#pragma once

#include <cstdint>
#include <string>

#include "outline/tree.h"

inline constexpr int kSignCount = 13;

inline constexpr uint32_t kAccess = nsPrivate | nsProtected | nsPublic;  // of which only one holds
// The signs that stand for words, "static", which a typed declaration doesn't need to repeat where the user chose them.
// The others tell what kind of thing is typed.
inline constexpr uint32_t kSignsOfWords = kAccess | nsSync | nsFinal | nsStatic | nsNative | nsConst;

struct EntryState {
  bool leaf = false;
  TNodeKind direction = nkOut;  // of a leaf: in, out or in/out
  TNodeKind trunk = nkFunc;     // of a trunk: class, virtual or func
  uint32_t signs = 0;
  bool isCall = false;
  bool hasComment = false;  // the line was or carried a comment
  bool kindLocked = false;  // the signs leave no choice of a kind

  // Of a text that was confirmed
  bool isConverted = false;         // it was made of a line of source
  bool commaSeparates = true;       // it can hold several items
  bool closedWithModifier = false;  // Ctrl or Shift was held: it is to stay as it is

  static EntryState Of(TNodeKind kind, uint32_t signs = 0) {
    EntryState state{.signs = signs};
    state.SetKind(kind);
    return state;
  }
  TNodeKind Kind() const { return leaf ? direction : trunk; }
  bool Has(TNodeSigns sign) const { return signs & sign; }
  bool IsParameter() const { return Has(nsArgument) || Has(nsTemplate); }
  void SetKind(TNodeKind kind) {
    leaf = kind <= nkInOut;
    (leaf ? direction : trunk) = kind;
  }

  // Other signs that exclude this one go, and some signs fix the kind.
  void SetSign(TNodeSigns sign, bool on, int language);
  void ClearSigns(int language);
};

// What the dialog offers again: a text with the state that it was entered with.
struct HistoryEntry {
  std::string text;
  EntryState state;
  bool isStatement = false;   // that stood beside others on its line, and isn't what one of them left
  bool isPartOfNext = false;  // an entry behind it says the same
  bool holdsLines = false;    // its marks stand for line breaks, and aren't words
};
