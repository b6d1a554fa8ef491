// Every line of a generated source passes through here: it is counted, and its node learns where it stands.
#pragma once

#include <string>
#include <string_view>
#include <utility>

#include "outline/tree.h"

class SourceWriter {
 public:
  // Writes a line, which may hold inner line breaks. Without a node it belongs to nobody.
  void Line(Node* node, std::string_view text);
  // Puts a text behind the last line, "}" behind "f() {". That works as long as nothing has ended the line.
  void Complete(std::string_view rest);
  bool CanComplete() const { return isOpen_; }
  void EndLine() { isOpen_ = false; }
  void BlankLineOnce();                            // unless the last line was blank or nothing has been written yet
  void SkipBlankLine() { lastLineBlank_ = true; }  // the next one, behind a line that opens something

  void Raw(std::string_view text) {
    text_ += text;
    isOpen_ = false;
  }  // a text that belongs to no node and is not counted

  void Rewrite(size_t start, std::string_view text) { text_.replace(start, text_.npos, text); }  // the same lines

  const std::string& Text() const { return text_; }
  std::string TakeText();
  std::string TakeLines() { return std::exchange(text_, {}); }  // to be written again
  int LineCount() const { return count_; }
  int HighestNodeLine() const { return highest_; }
  bool LastLineBlank() const { return lastLineBlank_; }

  bool recordLines = true;  // off: nodes keep their numbers, and inner line breaks are not counted
  int lineOffset = 0;       // of a part that is written inside a larger file
  std::string linePrefix;   // before every physical line, to comment out a whole part

 private:
  std::string text_;
  int count_ = 0;
  int highest_ = 0;
  bool lastLineBlank_ = false;
  bool isOpen_ = false;
};

// Keeps what is written meanwhile out of the output; those lines are not counted and not recorded.
class ScopedCapture {
 public:
  explicit ScopedCapture(SourceWriter& writer);
  ~ScopedCapture();
  ScopedCapture(const ScopedCapture&) = delete;
  std::string Take() { return writer_.TakeLines(); }

 private:
  SourceWriter& writer_;
  SourceWriter before_;
};

size_t CountLineBreaks(std::string_view text);
