// Two sources can say the same in two ways, as what somebody typed and what the program writes for it: with braces
// around a single statement or without them, "<br>" or "<br />".
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/languages.h"

// This word stands behind a source that is being typed, and in the rows where typing goes on: what follows it says
// nothing yet.
inline constexpr std::string_view kNextWord = "qz_next";

// "Sub Main()" of Basic as "Sub Main", which says the same.
void DropEmptyParameters(std::vector<std::string>& code);

// Whether both say the same, with their remarks and the blanks that a page shows.
bool SaysSame(std::string_view written, std::string_view lines, int language);

// A sign is missing, too many or another one, or two of them are swapped, or a word is missing or too many.
bool IsSlipOf(std::string_view line, std::string_view meant);
// Whether each bracket that ends in the code begins there, too.
bool MatchesBrackets(const std::vector<std::string>& code);
// "f(() => { b(); });", but not "f({a: 1});"
bool HoldsBody(std::string_view line, int language);
