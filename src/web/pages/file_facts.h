// What a page tells of the files that it links to: their sizes and dates.
#pragma once

#include <string>
#include <string_view>

#include "web/pages/page.h"

inline constexpr std::string_view kSizeMark = "[[Size]]";

std::string DateAndTime(const DateTime& time);  // in the formats of the settings

std::string LinkedFileOf(const Page& page, std::string_view link);  // empty for an address
// In the place of the mark, else behind the text. A missing file is noted for the user.
std::string WithFileSize(PageSite& site, const std::string& text, const std::string& file);
std::string WithFileDate(const std::string& text, const std::string& file);
