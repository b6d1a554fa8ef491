// Searching the lines of texts for an expression.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "base/regex.h"

struct GrepHit {
  size_t line = 0;     // from 1
  std::string record;  // the line, a rule, and the line between the two before it and the two behind it
};
// At most so many hits.
std::vector<GrepHit> GrepText(std::string_view text, const Regex& pattern, size_t limit);

// The same for a file of any length, which comes in pieces; an empty one is its end. A binary one has no lines.
std::vector<GrepHit> GrepPieces(const std::function<std::string()>& next, const Regex& pattern, size_t limit,
                                const std::string& file = {});

// Not by its extension a picture, a program or the like. A list of links knows better what it wants.
bool IsGreppable(std::string_view fileName);
bool IsGreppableLink(std::string_view target);
