// Two sources can say the same in two ways, as what somebody typed and what the program writes for it: with braces
// around a single statement or without them, "<br>" or "<br />".
#pragma once

#include <optional>
#include <set>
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

// The words of the language and the signs in a source, but the commas of a list: what two lines have in common that
// differ in names and values.
std::multiset<std::string> SignsOf(std::string_view source, int language);
// Where a source ends to say this line, which may lack a letter or a sign, have one more or two of them swapped. npos:
// it says another one.
size_t EndOfMistyped(std::string_view line, std::string_view source);
// Whether each bracket that ends in the code begins there, too.
bool MatchesBrackets(const std::vector<std::string>& code);
// Whether the line that was made of the former one has a slip in a word of the language or lacks a bracket.
bool IsMistyped(std::string_view line, std::string_view former, int language);
// Where the first line of a source ends, of which somebody made this one: the same brackets are open there, and what
// stands before it differs in the fewest words and signs. A statement ends with a line or before a brace. npos:
// nowhere.
size_t EndOfLineLike(std::string_view typed, const std::optional<std::string>& open, std::string_view source,
                     int language, bool isStatement);
// "f(() => { b(); });", but not "f({a: 1});"
bool HoldsBody(std::string_view line, int language);
