#include "entry/words/entry_state.h"

#include <algorithm>

#include "base/languages.h"

// Of a class these say how it relates to its owner.
constexpr uint32_t kClassRelations = nsSync | nsFinal | nsNative | nsConst | nsTemplate;
constexpr uint32_t kRelations = nsFinal | nsNative | nsTemplate;

static uint32_t ExcludedBy(const EntryState& state, TNodeSigns sign, int language) {
  uint32_t excluded = 0;
  if (state.Kind() == nkClass && (sign & kClassRelations)) excluded |= kClassRelations;
  if ((sign & kAccess) && !IsTextLanguage(language)) excluded |= kAccess;
  if ((sign & kRelations) && state.Has(nsInterface)) excluded |= kRelations;
  if (sign & (nsArgument | nsTemplate)) excluded |= nsArgument | nsTemplate;
  return excluded & ~uint32_t{sign};
}

void EntryState::SetSign(TNodeSigns sign, bool on, int language) {
  if (Has(sign) == on) return;
  signs ^= sign;
  if (on) signs &= ~ExcludedBy(*this, sign, language);
  if (sign == nsTemplate) {
    kindLocked = on && leaf && !Has(nsInterface);
    if (kindLocked) direction = nkIn;
  } else if (sign == nsArgument && !(IsTextLanguage(language) && Has(nsSync))) {
    kindLocked = on && leaf;
    direction = kindLocked ? nkIn : nkOut;
  }
}

void EntryState::ClearSigns(int language) {
  for (const TNodeSigns sign : {nsArgument, nsTemplate}) SetSign(sign, false, language);
  signs = 0;
}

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
