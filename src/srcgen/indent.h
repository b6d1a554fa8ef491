// The indentation of the lines that generators write.
#pragma once

#include <string>
#include <string_view>

#include "srcgen/run.h"

// A node of level L is indented for level L - 1, so top nodes stand at the margin.

// The indentation of the node's line; nothing: the line is to be left out. What lies inside a comment or a text block
// is raw text and brings its own.
std::string NodeIndent(const GenerationRun& run, const Node* node);

// Stored line marks and line breaks become line breaks with this indentation behind them.
std::string ExpandLineBreaks(std::string_view text, std::string_view indent);
std::string IndentContinuationLines(std::string_view text, int level);  // two blanks a level

// Writes the text for the node, or for nobody, at the indentation of the level.
void WriteIndentedLine(GenerationRun& run, Node* node, int level, std::string_view text);
