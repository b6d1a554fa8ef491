// Diagrams that are read: each column is as wide as its texts want, and rows have their full height.
#pragma once

#include "diagram/diagram.h"

// On a screen with many columns long texts are cut.
Scene DrawSpread(const DiagramRange& range, DiagramOptions options);

// In the given size where all texts have room there; otherwise the picture grows until they have, and none is cut.
Scene DrawForFile(const DiagramRange& range, const DiagramOptions& options);
bool TextsHaveRoom(const Scene& scene, const DiagramOptions& options);  // none touches another or the edges
