#include "settings/shared_files.h"

#include <algorithm>

#include "platform/ini_file.h"

namespace {

using Entries = std::vector<StoredEntry>;

bool IsSame(const StoredEntry& a, const StoredEntry& b) { return a.key == b.key && a.second == b.second; }

// The counters are of one run and in no file.
bool IsUnchanged(const StoredEntry& a, const StoredEntry& b) {
  return IsSame(a, b) && a.title == b.title && a.stamp == b.stamp && a.position == b.position;
}

Entries::const_iterator Find(const Entries& entries, const StoredEntry& entry) {
  return std::ranges::find_if(entries, [&](const StoredEntry& each) { return IsSame(each, entry); });
}

}  // namespace

void SharedValues::Remember(const IniFile& file, const Values& values) {
  known_.clear();
  for (const auto& [key, text] : values) known_[key] = {file.Read(key), text};
}

void SharedValues::Write(IniFile& file, const Values& values) {
  for (const auto& [key, text] : values) {
    Known& known = known_[key];
    // Another copy has changed it since, and we did not.
    if (text == known.ours && file.Read(key) != known.stored) continue;
    file.Write(key, text);
    known = {file.Read(key), text};
  }
}

std::vector<StoredEntry> MergeEntries(const Entries& ours, const Entries& before, const Entries& theirs) {
  if (std::ranges::equal(theirs, before, IsUnchanged)) return ours;
  Entries merged;
  if (std::ranges::equal(ours, before, IsUnchanged)) {
    for (StoredEntry each : theirs) {
      if (const auto own = Find(ours, each); own != ours.end()) each.counter = own->counter;
      merged.push_back(std::move(each));
    }
    return merged;
  }
  for (const StoredEntry& each : ours) {
    const auto old = Find(before, each);
    const bool removedByThem = old != before.end() && IsUnchanged(each, *old) && Find(theirs, each) == theirs.end();
    if (!removedByThem) merged.push_back(each);
  }
  // A new one of theirs goes behind the entry that it follows there. Our own first entry may be the value in force.
  const bool keepsFirst = !ours.empty() && (before.empty() || !IsSame(ours.front(), before.front()));
  size_t place = std::min<size_t>(keepsFirst, merged.size());
  for (const StoredEntry& each : theirs) {
    const auto found = Find(merged, each);
    if (found != merged.end()) {
      place = static_cast<size_t>(found - merged.begin()) + 1;
    } else if (Find(before, each) == before.end()) {
      merged.insert(merged.begin() + static_cast<long>(place++), each);
    }
  }
  return merged;
}
