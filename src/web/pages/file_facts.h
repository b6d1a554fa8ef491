// What a page tells of the files that it links to: their sizes and dates.
#pragma once

#include <string>
#include <string_view>

#include "web/pages/page.h"

inline constexpr std::string_view kSizeMark = "[[Size]]";

std::string DateAndTime(const DateTime& time);  // in the formats of the settings

std::string LinkedFileOf(const Page& page, std::string_view link);  // empty for an address
// In the place of the mark, else behind the text. The page has it when all pages are written.
std::string WithFileSize(PageSite& site, const std::string& text, const std::string& file);
std::string WithFileDate(PageSite& site, const std::string& text, const std::string& file);

bool HasOpenFacts(std::string_view text);
// What to write for each of the facts. Missing files are noted for the user.
std::vector<std::string> LookUpFacts(PageSite& site);
std::string FillInFacts(std::string text, const std::vector<std::string>& facts);
