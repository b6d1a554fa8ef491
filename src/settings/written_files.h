// The files that this program generated: it replaces its own without a question, and nobody else's.
#pragma once

#include <string>
#include <string_view>

// May these bytes take the place of what is there? Asks when somebody else wrote that, and once for each file in a
// folder that is not the document's.
bool MayReplace(const std::string& file, std::string_view bytes, bool isElsewhere = false);
void NoteWritten(const std::string& file, std::string_view bytes);
