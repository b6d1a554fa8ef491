#pragma once

#include <string>

// Two files or folders in the comparison program of the user; without one the result panel shows how they differ.
void CompareFiles(const std::string& left, const std::string& right);
