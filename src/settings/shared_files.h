// Running copies of the program share the settings files: each keeps what another one changed since.
#pragma once

#include <optional>
#include <string>
#include <unordered_map>
#include <utility>
#include <vector>

#include "settings/stored_list.h"

class IniFile;

using Values = std::vector<std::pair<std::string, std::string>>;  // keys and texts

class SharedValues {
 public:
  void Remember(const IniFile& file, const Values& values);  // as they were read
  void Write(IniFile& file, const Values& values);

 private:
  struct Known {
    std::optional<std::string> stored;  // what the file held
    std::string ours;                   // what we would have written
  };
  std::unordered_map<std::string, Known> known_;
};

// Our list with what the other copy added to its own since both were the same, and without what it removed.
std::vector<StoredEntry> MergeEntries(const std::vector<StoredEntry>& ours, const std::vector<StoredEntry>& before,
                                      const std::vector<StoredEntry>& theirs);
