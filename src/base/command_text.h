// A command as a person reads and types it: blanks divide its arguments, double quotes hold one together. No other
// character has a meaning; a quote inside an argument is written as \".
#pragma once

#include <string>
#include <string_view>
#include <vector>

std::string QuotedArgument(std::string_view argument);
std::string QuoteWhenNeeded(std::string_view argument);  // a plain one stays bare
std::string NoOption(std::string_view name);             // of a file in its folder, nor one that lists options, "@a"
std::string EscapeInQuotes(std::string_view argument);   // what stands between the quotes

std::vector<std::string> SplitCommand(std::string_view command);
std::string JoinCommand(std::string_view command,
                        std::string_view more);  // one blank between parts that hold something
