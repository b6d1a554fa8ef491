// Which links a walk over pages follows, and whether they lead anywhere.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "outline/linked_files.h"

bool IsOwnSiteUrl(std::string_view url);    // of a look-up service in the settings
bool IsKnownSiteUrl(std::string_view url);  // below a site of the link list

// Fetches a page to see whether it is there, and its text for an anchor.
using PageReader = std::function<std::optional<std::string>(const std::string& url)>;
bool IsValidLinkTarget(std::string_view page, std::string_view link, const PageReader& read = {});
