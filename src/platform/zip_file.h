#pragma once

#include <optional>
#include <string>
#include <string_view>

std::optional<std::string> ZipOf(const std::string& entry, std::string_view bytes);  // an archive with this one entry
