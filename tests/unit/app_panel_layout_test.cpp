#include "app/panel_layout.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace {

PanelWishes SideBySide(int width, Sharing sharing = Sharing::KeepFirst) {
  return {.width = width, .height = 600, .toolHeight = 30, .statusHeight = 20, .sharing = sharing};
}
PanelWishes Stacked(int height, Sharing sharing = Sharing::KeepFirst) {
  return {.width = 700, .height = height, .toolHeight = 30, .statusHeight = 20, .stacked = true, .sharing = sharing};
}
PanelLayout Usual(const PanelWishes& wishes) {
  PanelWishes usual = wishes;
  usual.sharing = Sharing::Default;
  return ArrangePanels(usual, {});
}

}  // namespace

TEST(PanelLayout, SideBySideOneRegionKeepsItsWidth) {
  const PanelLayout before = Usual(SideBySide(900));
  EXPECT_EQ(before.tree, (Rect{0, 30, 300, 550}));
  EXPECT_EQ(before.text, (Rect{300 + kSeparatorSize, 30, 600 - kSeparatorSize, 550}));

  const PanelLayout wider = ArrangePanels(SideBySide(1200), before);
  EXPECT_EQ(wider.tree.width, 300);
  EXPECT_EQ(wider.text.width, 900 - kSeparatorSize);
  const PanelLayout maximised = ArrangePanels(SideBySide(1607, Sharing::KeepShares), before);
  EXPECT_EQ(maximised.tree.width, before.tree.width * 1600 / (before.tree.width + before.text.width));
  const PanelLayout held = ArrangePanels(SideBySide(1200, Sharing::KeepSecond), before);
  EXPECT_EQ(held.text.width, before.text.width);
  EXPECT_EQ(held.tree.width, 600);

  PanelWishes swapped = SideBySide(900);
  swapped.treeOnRight = true;
  EXPECT_EQ(Usual(swapped).text.left, 0);
  EXPECT_EQ(Usual(swapped).tree.left, 300 + kSeparatorSize);
}

TEST(PanelLayout, StackedTheTextAreaMayBeClosed) {
  const PanelLayout usual = Usual(Stacked(650));
  EXPECT_EQ(usual.text, (Rect{0, 30, 700, 300}));
  const PanelLayout closed = MoveSeparator(Stacked(650), -50);
  EXPECT_EQ(closed.text.height, 0);
  EXPECT_EQ(closed.tree, (Rect{0, 30 + kSeparatorSize, 700, 600 - kSeparatorSize}));
  EXPECT_EQ(ArrangePanels(Stacked(800), closed).tree.height, 750 - kSeparatorSize) << "and stays closed";
  const PanelLayout small = ArrangePanels(Stacked(200), usual);
  EXPECT_GE(small.tree.height, 70) << "a small window shows both";
  EXPECT_GT(ArrangePanels(Stacked(650), small).tree.height, 300);
  EXPECT_EQ(MoveSeparator(Stacked(650), 29).text.height, 0) << "too low to read";
  EXPECT_EQ(MoveSeparator(SideBySide(900), -50).tree.width, 1);

  const int all = 600 - kSeparatorSize;
  PanelLayout pressed = PressSeparator(Stacked(650), usual, SeparatorPress::Twice);
  EXPECT_EQ(pressed.text.height, all);
  EXPECT_EQ(ArrangePanels(Stacked(800), pressed).tree.height, 0) << "a closed tree stays closed";
  pressed = PressSeparator(Stacked(650), pressed, SeparatorPress::Twice);
  EXPECT_EQ(pressed.text.height, all / 2);
  EXPECT_EQ(PressSeparator(Stacked(650), pressed, SeparatorPress::WithCtrl).text.height, 0);
  EXPECT_EQ(PressSeparator(SideBySide(900), MoveSeparator(SideBySide(900), 500), SeparatorPress::Twice).tree.width,
            300);
}

TEST(PanelLayout, NothingOverlapsOrLeavesTheWindow) {
  for (int width = 350; width <= 2000; width += 50) {
    for (const bool stacked : {false, true}) {
      PanelWishes wishes = SideBySide(width);
      wishes.stacked = stacked;
      for (const PanelLayout& layout :
           {Usual(wishes), ArrangePanels(wishes, Usual(SideBySide(3000))), MoveSeparator(wishes, 5000)}) {
        const Rect &tree = layout.tree, &text = layout.text, &separator = layout.separator;
        const int sum =
            stacked ? tree.height + separator.height + text.height : tree.width + separator.width + text.width;
        EXPECT_EQ(sum, stacked ? 550 : width);
        EXPECT_GE(std::min({tree.width, tree.height, text.width, text.height}), 0);
      }
    }
    int end = 0;
    std::vector<PlacedControl> row = ArrangeToolRow(width, 36);
    std::erase_if(row, [](const PlacedControl& each) { return !each.visible; });
    std::ranges::sort(row, {}, [](const PlacedControl& each) { return each.place.left; });
    for (const PlacedControl& each : row) {
      EXPECT_GE(each.place.left, end) << each.name << " at " << width;
      end = each.place.left + each.place.width;
    }
    EXPECT_LE(end, width);
  }
}

TEST(PanelLayout, ATextAreaThatIsNotWantedLeavesItsPlaceToTheTree) {
  PanelWishes wishes = SideBySide(900);
  wishes.textShown = false;
  EXPECT_EQ(Usual(wishes).tree, (Rect{0, 30, 900, 550}));
  EXPECT_EQ(Usual(wishes).separator, Rect{});
}

TEST(PanelLayout, MovedWindowSnapsToTheScreen) {
  const ScreenSize screen{1280, 1028};  // 28 of them below the window
  const Rect cases[][2] = {
      {{19, 300, 600, 400}, {0, 300, 600, 400}},
      {{20, 20, 600, 400}, {20, 20, 600, 400}},
      {{-19, 585, 600, 400}, {0, 600, 600, 400}},
      {{699, 19, 600, 990}, {680, 0, 600, 990}},  // the upper edge comes first
      {{1290, 640, 600, 400}, {1290, 640, 600, 400}},
  };
  for (const auto& [moved, snapped] : cases) EXPECT_EQ(SnapToScreen(moved, screen), snapped) << moved.left;
}
