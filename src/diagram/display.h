// The outline as a diagram in the window, above the tree.
#pragma once

struct DiagramDisplay {
  bool redraws = true;  // after changes
  bool trunksOnly = false;
  bool withoutDataFigures = false;
  bool fitsWindow = false;  // squeezed into what can be seen
};
DiagramDisplay& Display();

// Soon, and once however often it is asked for; nothing while no diagram is shown.
void RedrawDiagram();
void DrawDiagramNow();  // also while it is hidden
