// A part of the outline as a diagram: functions and classes stand in columns and descend by level, what belongs to one
// hangs on the line below it, and lines show where data flows.
#pragma once

#include <functional>
#include <string_view>

#include "diagram/colours.h"
#include "diagram/scene.h"
#include "outline/tree.h"

inline constexpr size_t kMaxDiagramNodes = 801;

struct DiagramRange {
  Node* first;
  Node* last;
  const Node* leftOut = nullptr;  // the first child of the first node: not drawn, nor what is below it
};
// Without touching a node of it: outlines can be large.
bool FitsDiagram(const DiagramRange& range);

struct DiagramOptions {
  DrawingColours colours;
  bool forFile = false;
  std::vector<int> columns;   // where they stand, from the first one at 1 on; empty: they share the width evenly
  int width = 0, height = 0;  // columns share the width, a higher tree is squeezed into the height
  std::function<int(std::string_view, LabelFont)> textWidth;
  const Node* selected = nullptr;
  const Node* embedded = nullptr;   // drawn for its place in a page
  bool labelSide = true;            // as the last scene left it
  bool trunksOnly = false;          // no leaves, and no figures on the lines
  bool withoutDataFigures = false;  // and leaves without frames
  bool isCompiledApplet = false;    // its outermost lines end in another figure
};
Scene DrawDiagram(const DiagramRange& range, const DiagramOptions& options);

// In files every text has this width, whatever fonts a machine has.
int FileTextWidth(std::string_view text, LabelFont font);
