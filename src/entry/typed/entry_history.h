// What was entered before, to be offered again. It lasts until the program ends.
#pragma once

#include <vector>

#include "entry/words/entry_state.h"

class EntryHistory {
 public:
  // Texts are kept once, the latest one last.
  void Record(const HistoryEntry& entry);
  // A line was entered. What it held beside its statement is left open: it stays last, the first to be offered, until
  // it is used, or a line takes up nothing of it.
  void Confirm(const HistoryEntry& entry, const std::vector<HistoryEntry>& leftOpen);

  void BeginSteps() { stays_ = true; }  // the first step forward shows the entry that is current
  const HistoryEntry* Step(bool forward);
  bool IsEmpty() const { return entries_.empty(); }
  bool HasLeftOpen() const { return !leftOpen_.empty(); }
  bool IsPartOfLine(const HistoryEntry& entry) const;  // the rest of an expression that was taken apart

 private:
  std::vector<HistoryEntry> entries_, leftOpen_;
  size_t index_ = 0;  // behind the last entry after a recording
  bool stays_ = false;
};
