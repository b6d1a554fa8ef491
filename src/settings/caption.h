// The window caption is the status line: the document at rest, progress and short messages while something runs.
// Safe from a worker: its calls take effect on the main thread, in order.
#pragma once

#include <cstddef>
#include <functional>
#include <string>
#include <string_view>

struct Progress {
  size_t done = 0;
  size_t count = 0;                    // 0: no percentage
  std::string_view japanese, english;  // end with "... "
  std::string_view file = {};
  bool reading = true;  // "<-" before the file, else "->"
  bool bar = true;
};
void ShowProgress(const Progress& progress);
void UpdateWindowTitle(std::string_view message = {});  // empty: the state of the document
void EndProgress();  // the document again, if a percentage still stands there; the end of the last Busy does it
void ShowTitleMessage(std::string_view japanese, std::string_view english);

struct CaptionState {
  bool updatesEnabled = true;
  bool showsNodeName = false;
  std::string nodeNameSuffix, wrapSuffix;
  std::function<std::string()> nodeName;                                   // of the selected node
  std::function<void(std::string& caption, std::string& title)> document;  // at rest
};
CaptionState& Caption();
