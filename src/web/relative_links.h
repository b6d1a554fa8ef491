// Addresses as they are written in a page beside them.
#pragma once

#include <string>
#include <string_view>

// Names what stands in the folder of the base page, or up to two folders above it, from there.
std::string MakeUrlsRelative(std::string_view text, std::string_view baseUrl);
