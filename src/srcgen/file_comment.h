// The comment that names the file, in a source that was written here.
#pragma once

#include <optional>
#include <string>
#include <string_view>

struct FileComment {
  std::string text;           // as the root's text has it
  size_t begin = 0, end = 0;  // its lines
};
std::optional<FileComment> FindFileComment(std::string_view source, int language);
