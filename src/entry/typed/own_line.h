// The line of source that a row shows to its user.
#pragma once

#include <string>
#include <string_view>

#include "entry/words/line_place.h"

// Whether the text is what the row's source shows: its line, or the first one where it writes several.
bool IsOwnLine(Node* node, std::string_view typed, int language);

// "console.error () // e", typed among the statements of a call that isn't whole yet, "}).catch(e => {", has no place
// as a row: what that would write goes on with the call. Any other text is as it was typed.
std::string LineForCall(LinePlace at, std::string_view typed);
