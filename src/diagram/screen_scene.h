// A diagram for reading on a screen: each column is as wide as its texts want, within reason, and longer ones are cut.
#pragma once

#include "diagram/diagram.h"

struct ScreenScene : Scene {
  int width = 0;
};
ScreenScene DrawForScreen(const DiagramRange& range, DiagramOptions options);
