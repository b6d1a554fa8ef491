// The operation log, an outline of its own that grows by a line for each event.
#pragma once

#include <string_view>

// Only with the option RecordLog, and only in the first running copy. A log that can't be written stops nothing.
void AppendLogEntry(std::string_view message);
