// A copy of a text or document has a note beside it, "AutoBackup.pat.file": whose it is and what that file held.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

struct CopyOrigin {
  std::string fileName;
  uint64_t knownBytes = 0;    // HashOf what was read or written there last; 0: nothing is known
  std::string madeFrom = {};  // the outline that it came from; empty: somebody began it here
};

bool WasSavedSince(const CopyOrigin& origin);  // the file is newer than the copy

void NoteOrigin(const std::string& copy, std::string_view bytes, const CopyOrigin& origin);
std::optional<CopyOrigin> OriginOf(const std::string& copy, std::string_view bytes);  // nothing for other bytes
