// The completion lists: an outline for each language. Its top entries are the words, with what completes them.
#pragma once

#include <optional>
#include <string>

#include "outline/completion.h"

// What the first fitting entry offers. Words with blanks also find "getvalue", "gv" and "g.v" for "get value".
// Entries that grow into nodes are none of its business.
std::optional<std::string> LookUpCompletion(const CompletionQuery& query);
