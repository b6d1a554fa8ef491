// What the program is in the middle of. A guard's scope is the state's lifetime:
//
//   Busy busy(Reason::Sorting);
//
// A reason silences handlers and backups; it never postpones them. The outermost guard shows the hourglass.
#pragma once

#include <cstdint>

enum class Reason : uint8_t {
  StartingUp,
  Loading,  // a document is being read into a tree
  Pasting,
  Inserting,
  Deleting,
  Sorting,
  Moving,
  Replacing,
  Generating,
  Reading,  // rows are written only to see what they say: nothing runs, reads a file, asks or is kept in a copy
  Saving,
  ExpandingOnLoad,
  ShowingText,  // the text panel is being filled
  MailImport,
  ReplacingUnasked,  // files that were dropped together: documents replace each other without a question
  Batch,             // the switches /S and /A
  Count,
};

class Busy {
 public:
  explicit Busy(Reason reason);
  ~Busy();
  Busy(const Busy&) = delete;
  Busy& operator=(const Busy&) = delete;

  static bool With(Reason reason);
  static bool WithAny();  // apart from those that stop nothing: StartingUp, ReplacingUnasked, Batch

 private:
  Reason reason_;
};
