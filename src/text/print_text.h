#pragma once

#include <string_view>
#include <vector>

#include "platform/printing.h"

// The text in columns and pages: those lines and pages that the settings ask for, long lines broken where they must be.
std::vector<PrintedPage> MakePages(std::string_view text, const PrintSettings& settings, const PrintArea& area);
