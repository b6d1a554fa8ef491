// One for each kind of language, which splits its sources into lines. SplitIntoLines calls the right one.
#pragma once

#include "entry/lines/source_lines.h"

using LineSplitter = std::vector<SourceLine> (*)(std::string_view source, int language, bool isTyped);
template <class Reader>
std::vector<SourceLine> SplitBy(std::string_view source, int language, bool isTyped) {
  return Reader(source, language, isTyped).Run();
}

// Blocks in braces
extern const LineSplitter SplitC, SplitCSharp, SplitJava, SplitJavaScript, SplitPerl, SplitPhp, SplitStyleSheet,
    SplitAtBraces;
// Blocks by indentation, between words, between tags
extern const LineSplitter SplitPython, SplitBasic, SplitRuby, SplitQueries, SplitElements;
extern const LineSplitter SplitAtBrackets;  // a line each

// "if ($a):", "else:" and "endif;" of PHP as braces say them; any other line as it is.
std::string InBraces(std::string_view line);
