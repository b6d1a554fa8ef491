#include "app/panel_layout.h"

#include <algorithm>
#include <cstdlib>

#include "settings/panels.h"
#include "settings/settings.h"

namespace {

constexpr int kSmallestPart = 15;  // what is left of a region pushed to the edge
constexpr int kFewRows = 240;      // of the tree, with its buttons

struct Area {
  int top, height;
};
Area MainArea(const PanelWishes& wishes) {
  const int top = wishes.diagramHeight > 0 ? wishes.diagramHeight : wishes.toolHeight;
  return {top, std::max(0, wishes.height - top - wishes.statusHeight)};
}

// Tree and text with the separator between them; first is the size of the left or upper one.
PanelLayout Divide(const PanelWishes& wishes, int first) {
  const Area area = MainArea(wishes);
  PanelLayout layout;
  layout.status = {0, wishes.height - wishes.statusHeight, wishes.width, wishes.statusHeight};
  (wishes.diagramHeight > 0 ? layout.diagram : layout.tools) = {0, 0, wishes.width, area.top};
  if (!wishes.textShown) {
    layout.tree = {0, area.top, wishes.width, area.height};
    return layout;
  }
  const int total = wishes.stacked ? area.height : wishes.width;
  // Stacked, either region may be closed altogether.
  const int smallestFirst = wishes.stacked ? 0 : 1, smallestSecond = wishes.stacked ? 0 : kSmallestPart;
  first = std::min(std::max(first, smallestFirst), std::max(0, total - kSeparatorSize - smallestSecond));
  const int second = std::max(0, total - first - kSeparatorSize);
  const int behind = first + kSeparatorSize;
  if (wishes.stacked) {
    layout.text = {0, area.top, wishes.width, first};
    layout.separator = {0, area.top + first, wishes.width, kSeparatorSize};
    layout.tree = {0, area.top + behind, wishes.width, second};
    return layout;
  }
  const Rect left{0, area.top, first, area.height}, right{behind, area.top, second, area.height};
  layout.separator = {first, area.top, kSeparatorSize, area.height};
  layout.tree = wishes.treeOnRight ? right : left;
  layout.text = wishes.treeOnRight ? left : right;
  return layout;
}

}  // namespace

Rect SnapToScreen(Rect window, ScreenSize screen) {
  constexpr int kNear = 20;
  const auto snap = [](int& start, int size, int room) {
    if (std::abs(start) < kNear) {
      start = 0;
    } else if (std::abs(room - start - size) < kNear) {
      start = room - size;
    }
  };
  snap(window.top, window.height, screen.height - kTaskBar);
  snap(window.left, window.width, screen.width);
  return window;
}

PanelLayout ArrangePanels(const PanelWishes& wishes, const PanelLayout& now) {
  const int total = wishes.stacked ? MainArea(wishes).height : wishes.width;
  if (wishes.sharing == Sharing::Default) return Divide(wishes, total / (wishes.stacked ? 2 : 3));
  const bool textIsFirst = wishes.stacked || wishes.treeOnRight;
  const Rect& first = textIsFirst ? now.text : now.tree;
  const Rect& second = textIsFirst ? now.tree : now.text;
  const auto size = [&](const Rect& place) { return wishes.stacked ? place.height : place.width; };
  if (const int before = size(first) + size(second); wishes.sharing == Sharing::KeepShares && before > 0) {
    return Divide(wishes, size(first) * (total - kSeparatorSize) / before);
  }
  const bool secondIsClosed = wishes.stacked && size(first) > 0 && size(second) == 0;
  const bool keepSecond = secondIsClosed || (wishes.sharing == Sharing::KeepSecond && size(second) > 0);
  if (keepSecond) return Divide(wishes, total - size(second) - kSeparatorSize);
  // A window that was small for a while shall not come back without its tree.
  const int least = wishes.stacked ? std::min({size(second), kFewRows, total / 2}) : 0;
  return Divide(wishes, std::min(size(first), total - kSeparatorSize - least));
}

PanelLayout MoveSeparator(const PanelWishes& wishes, int position) {
  constexpr int kTooLowForText = 30;
  return Divide(wishes, wishes.stacked && position < kTooLowForText ? 0 : position);
}

PanelLayout PressSeparator(const PanelWishes& wishes, const PanelLayout& now, SeparatorPress press) {
  if (!wishes.stacked) {
    PanelWishes usual = wishes;
    usual.sharing = Sharing::Default;
    return press == SeparatorPress::Twice ? ArrangePanels(usual, now) : now;
  }
  const int all = MainArea(wishes).height - kSeparatorSize;
  switch (press) {
    case SeparatorPress::WithCtrl:
      return Divide(wishes, 0);
    case SeparatorPress::WithShift:
      return Divide(wishes, all);
    case SeparatorPress::WithBoth:
      return Divide(wishes, all / 2);
    case SeparatorPress::Twice:
      break;
  }
  return Divide(wishes, now.text.height == all || now.text.height == 0 ? all / 2 : all);
}

std::vector<PlacedControl> ArrangeToolRow(int width, int height, int checkBox) {
  constexpr int kMargin = 4, kButton = 28, kSmallestBox = 120;
  const int side = height - 2 * kMargin;
  std::vector<PlacedControl> placed;

  int left = kMargin;
  for (const char* name :
       {"GoBackOfThePageButton", "GoForwardButton", "AbortButton", "ToHomeButton", "GoToPrevSearchPageButton"}) {
    placed.push_back({name, {left, kMargin, kButton, side}});
    left += kButton;
  }
  placed.push_back({"FoldMark", {left + 2, kMargin, 12, side}});
  left += 18;

  int right = width - kMargin;
  const auto placeRight = [&](const char* name, int size) {
    right -= size;
    placed.push_back({name, {right, kMargin, size, side}, right >= left});
  };
  placeRight("ShowChartCheckBox", checkBox);
  for (const char* name :
       {"GenSimpleHTMLHelpButton", "GenSimpleHTMLHelpButton2", "GenSimpleHTMLHelpButton3", "ToLinkButton"}) {
    placeRight(name, kButton);
  }
  const int box = right - left - kMargin;
  placed.push_back({kAddressBox, {left, kMargin, std::max(box, 0), side}, box >= kSmallestBox});
  return placed;
}

std::vector<PlacedControl> ArrangeNodeButtons(int width, int height) {
  constexpr int kButton = 28;
  std::vector<PlacedControl> placed;
  int left = 2;
  for (const char* name : {"AddTrunkButton2", "AddLeafButton2", "InsertTrunkButton2", "InsertLeafButton2",
                           "AddTrunkToChildButton2", "AddLeafToChildButton2", "EditButton2"}) {
    placed.push_back({name, {left, 2, kButton, height - 4}, left + kButton <= width});
    left += kButton;
  }
  return placed;
}

constexpr int kDiagramButton = 24;
constexpr const char* kDiagramButtons[] = {"Button2", "Button1", "Button4", "Button3", "ToggleViewButton"};

std::vector<PlacedControl> ArrangeDiagramButtons() {
  std::vector<PlacedControl> placed;
  int left = 0;
  for (const char* name : kDiagramButtons) {
    placed.push_back({name, {left, 0, kDiagramButton, kDiagramButton}});
    left += kDiagramButton;
  }
  return placed;
}

Rect PlaceOfDiagramButtons(int width) {
  constexpr int kScrollBar = 20;
  const int needed = static_cast<int>(std::size(kDiagramButtons)) * kDiagramButton;
  return {width - needed - kScrollBar, 0, needed, kDiagramButton};
}
