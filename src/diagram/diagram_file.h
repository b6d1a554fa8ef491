// Diagrams of the main document as SVG files beside it.
#pragma once

#include <optional>
#include <string>

#include "diagram/diagram.h"

struct DiagramFile {
  std::string name;
  int width = 0, height = 0;  // of the frame that a page gives it
};
struct DiagramFileOptions {
  bool isWanted = false;  // by the user: asked before it replaces another's, and with an archive where he wants that
  bool embedded = false;  // in a page: the part's program takes the name of what is around it
};

// The subtree of a node: "Doc.svg" for the root, "Doc_7.svg" for node 7. Nothing where there is nothing to draw, and
// after a message; the old file stays then.
std::optional<DiagramFile> WriteDiagramFile(Node* top, DiagramFileOptions options = {});
DiagramRange RangeAroundSelection(Node* selected);
