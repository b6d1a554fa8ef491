// What a line says at the place where it is typed.
#pragma once

#include <optional>
#include <string_view>

#include "entry/conversion/convert_line.h"
#include "entry/line_place.h"

// To be changed by a user or entered.
ConvertedLine ReadSourceLine(LinePlace at, std::string_view typed, const EntryState& state);
std::optional<ConvertedLine> ReadPlainLine(
    LinePlace at, std::string_view line);  // as a user finds the dialog; nothing for a blank one
bool HasSource(int language);
