// The files that this program generated: it replaces its own without a question, and nobody else's.
#pragma once

#include <string>
#include <string_view>

bool IsGenerated(const std::string& file);  // and nobody has changed it since

// May these bytes take the place of what is there? Asks when somebody else wrote that, and once for each file in a
// folder that is not the document's.
bool MayReplace(const std::string& file, std::string_view bytes, bool isElsewhere = false);
// Writes them and keeps the record. A file that holds them already keeps its date: build tools go by that. False after
// a message, or when the user wants to keep what is there.
bool WriteGenerated(const std::string& file, std::string_view bytes);
// Where no question is possible: copies what somebody else wrote to a file beside it, "a.svg.bak".
void KeepForeign(const std::string& file, std::string_view bytes);
void NoteWritten(const std::string& file, std::string_view bytes);

// While one lives, nobody is asked again about a file that they wanted to keep: after each change of a tree the
// question would come again and again.
class KeepsRefusals {
 public:
  KeepsRefusals() { ++depth_; }
  ~KeepsRefusals() { --depth_; }
  KeepsRefusals(const KeepsRefusals&) = delete;
  static bool Now() { return depth_ > 0; }

 private:
  static inline int depth_ = 0;
};
