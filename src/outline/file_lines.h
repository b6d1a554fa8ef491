// The lines of a file in no language of the program that is a part of one, "run.sh" among code: each has a row, which
// says it letter by letter. Texts have rules of their own, and so has a ".txt" wherever it stands.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "outline/node_text.h"
#include "outline/tree.h"

// Whether such lines stand below the row. Where none does yet, the next one can tell.
bool HoldsFileLines(const Node* parent, std::string_view next = {});
bool IsInNoLanguage(const Node* part,
                    std::string_view next = {});  // the file that the row names, whatever is around it

// What the row says, one line or several; nothing when it is one in the outline's own notation.
std::optional<std::string> FileLineOf(const Node* row);
inline bool IsFileLine(const Node* row) { return row->Parent() && HoldsFileLines(row->Parent()) && FileLineOf(row); }
NodeLine RowOfFileLine(std::string_view line);
std::vector<Node*> CreateFileLines(Place place, Node* anchor, std::string_view lines);
