#include "settings/shipped_lines.h"

#include "base/paths.h"
#include "base/text.h"
#include "platform/files.h"

std::vector<std::string> ShippedLines(std::string_view file, std::string_view heading) {
  const std::string all = ReadFile(CombinePath(ShippedDataFolder(), file)).value_or("");
  return Lines(SplitAt(SplitAt(all, "\n= " + std::string(heading) + "\n").after, "\n\n").before);
}
