// What this running copy of the program knows of itself from its start.
#pragma once

#include <string>
#include <string_view>

#include "base/paths.h"

inline constexpr std::string_view kNewFileName = "NewFile.pat";  // an unnamed document carries it
inline bool IsNewFileName(std::string_view file) { return BaseNameOf(file) == BaseNameOf(kNewFileName); }  // ".txt" too

struct AppInfo {
  int copy = 1;                  // 2 and 3: started beside another one; they have backups of their own and write no log
  std::string documentRoleName;  // of "/G": the parent of a document whose role reads "anonymous"
};
inline AppInfo& App() {
  static AppInfo info;
  return info;
}
