// The one window of the program: its parts, where they stand, and how the user divides the space. Everything in it is
// found by its component name (Find<Memo>("Memo1")), the trees and panels also through their contexts and slots.
#pragma once

#include "outline/document.h"
#include "outline/tree_rows.h"

class Window;

void CreateMainWindow();  // hidden; in the interface language
void DestroyMainWindow();
Window& TheWindow();

// The adapter of one of the three trees: the application hooks its selection and folding here.
NodeRows& RowsOf(const Document& document);

// How the window is divided, beside the options and settings that outlive it.
struct PanelChoices {
  bool showTabPanel = true;
  bool treeViewMode = true;  // false: the diagram stands above
  int diagramHeight = 0;
};
PanelChoices& Panels();

// Places everything for the window's size. With Shift or Ctrl held the right or lower region keeps its size.
void ArrangeMainPanels();
void ShowPosition();                // of the selected node and the caret, in the status line
void ResetPanelLayout();            // the usual proportions
void SetTreePanelWidth(int width);  // side by side
void ShowTextPanels(bool show);
void ApplyTreeImages();
