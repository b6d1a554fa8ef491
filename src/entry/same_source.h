// Lines that were typed or imported are compared with what their nodes write. What the generators write in a way of
// their own says the same: braces around a single statement, "<br />".
#pragma once

#include <string_view>

// Stands behind a source that is being typed, and in the rows where typing goes on: what follows it says nothing yet.
inline constexpr std::string_view kNextWord = "qz_next";

// Also the remarks, and the blanks that a page shows.
bool SaysSame(std::string_view written, std::string_view lines, int language);
