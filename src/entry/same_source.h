// Lines that were typed or imported are compared with what their nodes write. What the generators write in a way of
// their own says the same: braces around a single statement, "<br />".
#pragma once

#include <string>
#include <string_view>
#include <vector>

std::vector<std::string> CodeSaidBy(std::string_view source, int language);
// Also the remarks, and the blanks that a page shows.
bool SaysSame(std::string_view written, std::string_view lines, int language);
