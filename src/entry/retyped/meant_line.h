// Which of the lines that were typed is meant by one that is typed over a row, and how right lines are.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "entry/retyped/reading.h"

using TypedSource = std::vector<LineAsTyped>;

// The lines with their last words, also where these stand there as they were typed, or one of them.
TypedSource LastWords(TypedSource lines, size_t one = std::string::npos);
// Its tokens, but for the brace that ends the block above it.
std::vector<std::string> CodeOf(std::string_view line, int language);
// The brackets that wait for their partners behind the line, with those that did so before it.
std::string OpenBehind(std::string_view line, int language, std::string open = {});
std::string OpenBehind(const TypedSource& lines, size_t end, int language);
// All quotes and brackets that it ends begin there, too.
bool IsWhole(const std::string& line, int language);
// A quote, a bracket or a tag lacks its partner; "{" opens a block.
bool IsTorn(const std::string& line, int language);
// Values side by side with no sign between them, and brackets without partners: "f $a, [", "'a' => 1 'b' => 2".
size_t CountFaults(const TypedSource& lines, int language, bool withBlocks = false);
ptrdiff_t CountWords(const std::string& line, int language);  // those of the language
size_t Differs(std::string_view a, std::string_view b);       // in so many signs
// With two slips or three, too, or without one of its words.
bool IsAlike(std::string_view a, std::string_view b);
bool HoldsNames(std::string_view line);  // or a text

// The line that was typed for the row, or stands in it, or ends its block: the one that differs least from what is
// typed over the row, and rather one with a slip that this one mends. Where none is like it, it takes the place of the
// first.
size_t LineOf(const Node* row, const Reading& was, const TypedSource& lines, std::string_view typed);
