// What the program knows of its controls without asking the toolkit. For the sources of this folder alone.
#pragma once

#include <map>

#include "platform/control.h"

struct KnownControls {
  std::map<std::string, Control*, std::less<>> byName;
  Control* focused = nullptr;
  Modifiers heldKeys;  // as a scenario or a key that is passed on sets them
};
KnownControls& Controls();
