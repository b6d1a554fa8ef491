// What a walk over pages found, on the result page.
#pragma once

#include <string>
#include <vector>

void ShowResultLines(const std::vector<std::string>& lines);  // in place of what stood there
std::string NotFoundLine(const std::string& target);
