// Why a line of source became the row that it did. Whoever makes rows notes what was tried for it and what spoke
// against that; nothing is noted, and nothing costs, unless somebody asks.
#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "entry/lines/source_lines.h"
#include "outline/tree.h"

// What happens to the lines of source that the step enters.
std::string TellWhy(const std::function<void()>& step);

namespace why {

bool IsAsked();
void NoteLine(const SourceLine& line, int language);
void Note(std::string_view rule, std::string_view row, std::string_view verdict);
// The row that a rule made, and what that writes.
void NoteWritten(std::string_view rule, Node* row, std::string_view verdict);

}  // namespace why
