// The operation log, an outline of its own that grows by a line for each event, and the recency stamp of lists.
#pragma once

#include <cstdint>
#include <string_view>

// Only with the option RecordLog, and only in the first running copy. A log that can't be written stops nothing.
void AppendLogEntry(std::string_view message);

// The stamp that the next entry of a history gets; kept in the settings under "MySeq".
int32_t NextMySeq();
int32_t GetMySeq();
void SetMySeq(int32_t value);
