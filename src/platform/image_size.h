// The size of a picture file of any format that the toolkit reads.
#pragma once

#include <optional>
#include <string>

struct ImageSize {
  int width = 0, height = 0;
};
std::optional<ImageSize> GetImageFileSize(const std::string& file);  // nothing for a file that is no picture
