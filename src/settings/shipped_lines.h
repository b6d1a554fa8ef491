// The texts that ship with the program, several in a file.
#pragma once

#include <string>
#include <string_view>
#include <vector>

// What stands below "= HEADING" in a file of the data folder, up to an empty line.
std::vector<std::string> ShippedLines(std::string_view file, std::string_view heading);
