// Where everything in the main window stands: sizes in, rectangles out.
#pragma once

#include <string_view>
#include <vector>

#include "platform/control.h"
#include "platform/toolkit.h"

// What a change of the window's size leaves alone.
enum class Sharing {
  KeepFirst,   // the left or upper region
  KeepSecond,  // the right or lower one
  KeepShares,  // neither: both grow or shrink
  Default,     // neither: both get their usual share
};

// The place of a window that was moved: an edge near one of the screen's lies on it.
Rect SnapToScreen(Rect window, ScreenSize screen);

struct PanelWishes {
  int width = 0, height = 0;  // inside the window, below the menu
  int toolHeight = 0, statusHeight = 0;
  int diagramHeight = 0;  // the diagram takes the place of the tool row when it is shown
  bool stacked = false;   // text above the tree, else side by side
  bool treeOnRight = false;
  bool textShown = true;
  Sharing sharing = Sharing::KeepFirst;
};

struct PanelLayout {
  Rect tools, diagram, tree, separator, text, status;
  bool operator==(const PanelLayout&) const = default;
};

inline constexpr int kSeparatorSize = 7;

// The sizes of tree and text come from the layout as it stands.
PanelLayout ArrangePanels(const PanelWishes& wishes, const PanelLayout& now);

// The separator dragged to this distance from the region's left or upper edge.
PanelLayout MoveSeparator(const PanelWishes& wishes, int position);

// Stacked, a double click gives the text area all of the space or half of it; with Ctrl it closes, with Shift it takes
// all. Side by side a double click brings the usual widths back.
enum class SeparatorPress { Twice, WithCtrl, WithShift, WithBoth };
PanelLayout PressSeparator(const PanelWishes& wishes, const PanelLayout& now, SeparatorPress press);

struct PlacedControl {
  std::string_view name;
  Rect place;
  bool visible = true;
};
std::vector<PlacedControl> ArrangeToolRow(int width, int height, int checkBox = 64);
std::vector<PlacedControl> ArrangeNodeButtons(int width, int height);
std::vector<PlacedControl> ArrangeDiagramButtons();
Rect PlaceOfDiagramButtons(int width);  // in the diagram's upper right corner
