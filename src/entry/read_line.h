// What a line says at the place where it is typed.
#pragma once

#include <optional>
#include <string_view>

#include "entry/conversion/convert_line.h"
#include "entry/line_place.h"

// To be changed by a user: what it is taken apart into, if that writes the same source, or else its plain row.
ConvertedLine ReadSourceLine(LinePlace at, std::string_view typed, const EntryState& state);
// To be entered, as a user finds the dialog; nothing for a blank one.
std::optional<ConvertedLine> ReadPlainLine(LinePlace at, std::string_view line);
bool HasSource(int language);
