// The files that this program generated: it replaces its own without a question, and nobody else's.
#pragma once

#include <optional>
#include <string>
#include <string_view>

// Whatever an outline names as a target comes through here, and "document" is the file of that outline.

// Asks once for each folder that isn't below the document's, or below one that was allowed. Where a yes to all would be
// one to too much, it asks for each file: in the home folder and the like, and for what other programs obey, hidden
// files above all. The folders of this program are nobody's target.
bool MayTakeIn(const std::string& document, const std::string& file);  // its text, into what is generated
bool MayWriteTo(const std::string& document, const std::string& file);
// And these bytes in place of what is there? Asks when somebody else wrote that.
bool MayReplace(const std::string& document, const std::string& file, std::string_view bytes);
// Writes them and keeps the record. A file that holds them already keeps its date: build tools go by that. False after
// a message, or when the user wants to keep what is there.
bool WriteGenerated(const std::string& document, const std::string& file, std::string_view bytes);
// For what is written again and again by itself: what somebody else wrote there goes to a file beside it, "a.svg.bak".
bool WriteBesideForeign(const std::string& document, const std::string& file, std::string_view bytes);
void NoteWritten(const std::string& file, std::string_view bytes);
bool IsGenerated(const std::string& file);  // and nobody has changed it since

// An outline is foreign when its file isn't as this program saved it for the user, until he lets it run a program.
void MeetOutline(const std::string& file, std::string_view bytes);
bool IsForeign(const std::string& outline);
void TakeForOwn(const std::string& outline);
void TakeForOwnAsSaved(const std::string& outline);  // until somebody else changes its file
void NoteSavedHere(const std::string& outline, std::string_view bytes);
void NoteSavedAs(const std::string& former, const std::string& outline);  // keeps what was allowed; "" is a new one

// A text that the user changes in a panel stays what he allowed. The other one gives the fingerprint that counts for
// that: empty when he began the file.
void NoteEdited(const std::string& file, const std::optional<std::string>& before, std::string_view bytes);
std::string FingerprintAsItCame(const std::string& file, std::string_view bytes);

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
