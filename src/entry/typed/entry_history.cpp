#include "entry/typed/entry_history.h"

#include <algorithm>

static size_t EraseText(std::vector<HistoryEntry>& entries, std::string_view text) {
  return std::erase_if(entries, [&](const HistoryEntry& entry) { return entry.text == text; });
}

void EntryHistory::Record(const HistoryEntry& entry) {
  if (entry.text.empty()) return;
  EraseText(entries_, entry.text);
  entries_.push_back(entry);
  index_ = entries_.size();
}

void EntryHistory::Confirm(const HistoryEntry& entry, const std::vector<HistoryEntry>& leftOpen) {
  if (EraseText(leftOpen_, entry.text) == 0) leftOpen_.clear();
  leftOpen_.insert(leftOpen_.end(), leftOpen.begin(), leftOpen.end());
  Record(entry);
  for (const HistoryEntry& open : leftOpen_) Record(open);
}

bool EntryHistory::IsPartOfLine(const HistoryEntry& entry) const {
  return !entry.isStatement && std::ranges::count(leftOpen_, entry.text, &HistoryEntry::text) > 0;
}

const HistoryEntry* EntryHistory::Step(bool forward) {
  if (entries_.empty()) return nullptr;
  if (!forward) index_ = (index_ == 0 ? entries_.size() : index_) - 1;
  if (forward && !stays_) ++index_;
  stays_ = false;
  if (index_ >= entries_.size()) index_ = 0;
  return &entries_[index_];
}
