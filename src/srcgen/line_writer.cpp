#include "srcgen/line_writer.h"

#include <algorithm>
#include <utility>

#include "base/line_marks.h"
#include "base/text.h"

size_t CountLineBreaks(std::string_view text) {
  return static_cast<size_t>(std::count(text.begin(), text.end(), '\n'));
}

void SourceWriter::Line(Node* node, std::string_view text) {
  lastLineBlank_ = text.empty();
  isOpen_ = true;
  ++count_;
  if (recordLines) {
    if (node && node->rec.srcFirstLine < 0) node->rec.srcFirstLine = count_ + lineOffset;
    count_ += static_cast<int>(CountLineBreaks(text));
    if (node) {
      node->rec.srcLastLine = count_ + lineOffset;
      highest_ = std::max(highest_, node->rec.srcLastLine);
    }
  }
  if (linePrefix.empty()) {
    text_.append(text).append("\n");
    return;
  }
  for (const std::string& line : Split(text, "\n")) {
    text_.append(line.empty() ? TrimRight(linePrefix) : linePrefix).append(line).append("\n");
  }
}

void SourceWriter::Complete(std::string_view rest) { text_.insert(text_.size() - 1, rest); }

void SourceWriter::BlankLineOnce() {
  if (!lastLineBlank_ && count_ > 0) Line(nullptr, {});
}

std::string SourceWriter::TakeText() { return RestoreLineMarkWords(std::exchange(text_, {})); }

ScopedCapture::ScopedCapture(SourceWriter& writer) : writer_(writer), before_(std::exchange(writer, {})) {
  writer_.recordLines = false;
}

ScopedCapture::~ScopedCapture() { writer_ = std::move(before_); }
