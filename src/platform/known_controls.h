// What the program knows of its controls without asking the toolkit. For the sources of this folder alone.
#pragma once

#include <map>
#include <utility>

#include "platform/control.h"

struct KnownControls {
  std::map<std::string, Control*, std::less<>> byName;
  Control* focused = nullptr;
  Modifiers heldKeys;  // as a scenario sets them, or with the key or click that is handled
};
KnownControls& Controls();

// A key or click brings those that were held with it: they may be up again before it is handled.
class HeldWithInput {
 public:
  explicit HeldWithInput(Modifiers keys) : before_(std::exchange(Controls().heldKeys, keys)) {}
  ~HeldWithInput() { Controls().heldKeys = before_; }
  HeldWithInput(const HeldWithInput&) = delete;

 private:
  Modifiers before_;
};
