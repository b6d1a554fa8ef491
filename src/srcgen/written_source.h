// The source that some rows write, for whoever wants to see it: nothing comes of it, and nobody is asked.
#pragma once

#include <optional>
#include <string>

#include "outline/next_line.h"

// The source of these rows and of all that stands below them: as it would be typed, or with what the program completes.
std::string WrittenBy(Node* first, Node* last, bool completes = false);

// "half () !" above "x (out)" is the value of that, and no line of its own. The next place that isn't between them.
LinePlace BesideValue(LinePlace at);

// What they write before and behind a place of lines among them; nothing where none come out there.
struct Frame {
  std::string head, tail;
};
std::optional<Frame> FrameOf(Node* first, Node* last, LinePlace lines);
inline std::optional<Frame> FrameOf(Node* block) { return FrameOf(block, block, {Place::LastChild, block}); }
// Before its lines alone, or before a call in it that goes on with what it says: ".filter(x => {".
std::string HeadOf(Node* block, Node* call = nullptr);
