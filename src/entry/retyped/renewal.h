// Rows that came of lines, and what they are when these are read once more.
#pragma once

#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "entry/retyped/reading.h"

bool MayHaveNote(const Node* row);  // no words of a page, nor lines
// Apart from their notes.
bool SaysSame(const Node* a, const Node* b);

using RowPairs = std::unordered_map<const Node*, Node*>;

// The rows here that lines gave, by those of a reading. Some may be gone since, and others have come.
class RowsHere {
 public:
  explicit RowsHere(const Reading& was, const Node* edited = nullptr);  // which may say what stands before its lines
  Node* Here(const Node* read) const;
  Node* Read(const Node* row) const;
  const RowPairs& All() const { return read_; }
  // They aren't what the lines gave: some are gone, and others stand there.
  bool AreOthers() const { return hasGone_ && hasOthers_; }
  bool AreAll() const { return !hasGone_ && !hasOthers_; }
  bool AreAsTyped() const { return !hasGone_ && !hasOthers_ && !hasOtherWords_; }

 private:
  void PairBelow(const Node* block);
  void Pair(const std::vector<Node*>& read, const std::vector<Node*>& rows);

  const Node* const edited_;
  RowPairs here_, read_;
  bool hasGone_ = false, hasOthers_ = false, hasOtherWords_ = false;
};

// Makes them what a second reading has in their place. All that came out as before stays, with what the user gave it.
class Renewal {
 public:
  Renewal(const Reading& was, const Reading& now, const RowsHere& rows, const Node* edited, bool dropsNote,
          bool keepsBlock);
  Node* Here(const Node* now) const;

 private:
  void Pair(const Node* now, Node* was);
  void PairPartsOf(const Node* row);
  bool IsOther(const Node* row) const { return !rows_.Read(row) && !stays_.contains(row); }
  Node* LastBehind(Node* row) const;
  Node* Before(const Node* row) const;
  void BuildBelow(const Node* read, Node* block);
  void KeepBelow(const Node* read, const Node* row);
  void TakeOver(Node* row, const Node* was, const Node* now) const;
  void EraseRest();

  const RowsHere& rows_;
  const Node* const edited_;
  const bool dropsNote_, keepsBlock_;  // of the edited row
  RowPairs was_, here_;
  std::unordered_set<const Node*> taken_, stays_;
};
