#include "settings/shipped_lines.h"

#include <map>

#include "base/paths.h"
#include "base/text.h"
#include "platform/files.h"

std::vector<std::string> ShippedLines(std::string_view file, std::string_view heading) {
  thread_local std::map<std::string, std::string> files;
  const auto [all, isNew] = files.try_emplace(std::string(file));
  if (isNew) all->second = ReadFile(CombinePath(ShippedDataFolder(), file)).value_or("");
  return Lines(SplitAt(SplitAt(all->second, "\n= " + std::string(heading) + "\n").after, "\n\n").before);
}
