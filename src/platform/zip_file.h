#pragma once

#include <string>
#include <string_view>

// An archive with this one entry. Returns what went wrong, empty when nothing did.
std::string WriteZipFile(const std::string& path, const std::string& entry, std::string_view bytes);
