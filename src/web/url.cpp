#include "web/url.h"

#include <filesystem>

#include "base/paths.h"

std::string RelativeLink(std::string_view page, std::string_view target) {
  if (IsUrl(target) || !IsAbsolutePath(target) || !IsAbsolutePath(page)) return std::string(target);
  const std::filesystem::path folder = std::filesystem::path(page).parent_path();
  return std::filesystem::path(target).lexically_relative(folder).generic_string();
}
