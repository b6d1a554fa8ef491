// The files that this program generated: it replaces its own without a question, and nobody else's. Whether an outline
// may write there at all is a matter of trust.h, which is asked here first.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

struct DocumentFile;

// May these bytes, or some that nobody knows yet, take the place of what is there? Asks when somebody else wrote that;
// a run without a window keeps it beside the file, "a.c.bak".
bool MayReplace(const DocumentFile& document, const std::string& file, std::optional<std::string_view> bytes = {});
// It was renamed or unplugged, and nobody finds what one of the same name would hold.
bool HasLostFolder(const DocumentFile& document);
// Writes them and keeps the record. A file that holds them already keeps its date: build tools go by that. False after
// a message, or when the user said no.
bool WriteGenerated(const DocumentFile& document, const std::string& file, std::string_view bytes,
                    bool makesFolders = false);
// For what is written again and again by itself: what somebody else wrote there is always kept beside the file.
bool WriteBesideForeign(const DocumentFile& document, const std::string& file, std::string_view bytes);

// Rows of one run can lead to the same file. While one lives, the later row asks before it takes the place of what the
// earlier one says there.
class RowsRun {
 public:
  RowsRun() { ++depth_; }
  ~RowsRun();
  RowsRun(const RowsRun&) = delete;
  static bool Now() { return depth_ > 0; }

 private:
  static inline int depth_ = 0;
};

// What the scripts of an outline make of its files, while one lives, is its own as well.
class ScriptsRun {
 public:
  explicit ScriptsRun(const DocumentFile& document);
  ~ScriptsRun();
  ScriptsRun(const ScriptsRun&) = delete;

 private:
  const DocumentFile& document_;
  std::vector<std::string> files_;  // that nobody else had changed before
};

void NoteNamed(const DocumentFile& document);  // that has a file now: what it wrote before is its own as well
void NoteWritten(const DocumentFile& document, const std::string& file);  // as it is now
// What was copied from a file or an address. It is the document's own when that was, and as trusted as that otherwise.
void NoteCopied(const DocumentFile& document, const std::string& from, const std::string& file);
void NoteAgreed(const std::string& file);   // to its next replacement: one question is enough
bool IsAgreed(const std::string& file);     // and it still holds what it did then
bool IsKept(const std::string& file);       // the user said no to its replacement
bool IsGenerated(const std::string& file);  // and nobody has changed it since
// Nobody would miss what it holds: it was generated, or the user has agreed to its replacement.
bool IsReplaceable(const std::string& file);
// A file that was generated here holds something else now, and nobody but the user can have put that there. What a
// checkout brings is others' work, and a new file.
bool WasChangedHere(const std::string& file);
bool HasWritten(const DocumentFile& document, const std::string& file);  // whatever became of it
bool HoldsStrangeRows(const std::string& file);  // its outline wasn't trusted then, and may have been thrown away since
// Takes one away that was written for it, unless somebody has changed that since. Whether it did.
bool DeleteGenerated(const DocumentFile& document, const std::string& file);
// All that was written for it below its folder and is still there.
std::vector<std::string> FilesWrittenFor(const DocumentFile& document);
