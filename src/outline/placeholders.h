// Placeholders in what the user writes for the program to act on: "[[CurrentFile]]", "[[Year]]".
#pragma once

#include <string>
#include <string_view>

#include "outline/document.h"

// Web macros: the pages shown, and dates. "\[\[" stands for "[[". A value can hold "|", where a search text goes.
std::string ExpandMacros(const Document& document, std::string_view text, bool withWebMacros = false);
bool NamesCurrentFile(std::string_view text);  // holds "[[CurrentFile]]"
