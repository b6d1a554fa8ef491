// What a screen reader gets, asked for as it asks: through the toolkit's accessibility interface.
#include <gtest/gtest.h>

#include "app/main_window.h"
#include "outline/panes.h"
#include "outline/title.h"
#include "platform/dialogs.h"
#include "platform/simple_controls.h"
#include "platform/toolkit/native.h"
#include "platform/tree_view.h"
#include "platform/window.h"

namespace {

struct SpokenTest : testing::Test {
  SpokenTest() {
    CreateMainWindow();
    TheWindow().Show();
  }
  ~SpokenTest() override { DestroyMainWindow(); }

  static QAccessibleInterface& Of(const Control& control) {
    return *QAccessible::queryAccessibleInterface(control.Native().widget);
  }
  static std::string NameOf(const QAccessibleInterface& each) { return FromQt(each.text(QAccessible::Name)); }

  // Controls of this window or dialog that the keyboard or a click can reach, but that say nothing.
  static std::string Nameless(const Control& top) {
    std::string found;
    for (const QWidget* widget : top.Native().widget->findChildren<QWidget*>()) {
      const NativeControl* native = NativeControl::Of(const_cast<QWidget*>(widget));
      if (!native || native->widget != widget || widget->focusPolicy() == Qt::NoFocus) continue;
      if (NameOf(Of(native->owner)).empty()) found += native->owner.Name() + " ";
    }
    return found;
  }
};

}  // namespace

TEST_F(SpokenTest, RowsOfTheTreeSayWhatTheyAre) {
  Tree& tree = MainDocument().tree;
  Node* loop = tree.Insert(Place::LastChild, tree.Root(), "");
  SetNodeTitle(loop, "play (in) // int");
  SetNodeTitle(tree.Insert(Place::LastChild, loop, ""), "guess ()");
  Node* last = tree.Insert(Place::LastChild, tree.Root(), "");
  SetNodeTitle(last, "stop ()");
  tree.Expand(tree.Root());
  tree.Collapse(loop);
  tree.Select(last);
  TreeView& view = *PaneOf(MainDocument()).view;
  view.Focus();

  QAccessibleInterface& spoken = Of(view);
  EXPECT_EQ(spoken.role(), QAccessible::Tree);
  EXPECT_EQ(NameOf(spoken), "Tree");
  QAccessibleInterface* folded = spoken.child(1);
  EXPECT_EQ(folded->role(), QAccessible::TreeItem);
  EXPECT_EQ(NameOf(*folded), "play (in) // int");
  EXPECT_EQ(folded->text(QAccessible::Description), "Level 1");
  EXPECT_TRUE(folded->state().expandable && folded->state().collapsed && !folded->state().selected);
  EXPECT_EQ(folded->parent(), &spoken);
  EXPECT_EQ(spoken.indexOfChild(folded), 1);
  EXPECT_EQ(spoken.childAt(folded->rect().center().x(), folded->rect().center().y()), folded);
  EXPECT_TRUE(spoken.child(2)->state().selected);

  SetMark(MainDocument(), loop);
  EXPECT_EQ(folded->text(QAccessible::Description), "Level 1, marked");
  SetMark(MainDocument(), nullptr);

  folded->actionInterface()->doAction(QAccessibleActionInterface::toggleAction());
  EXPECT_TRUE(loop->expanded && folded->state().expanded);
  EXPECT_EQ(NameOf(*spoken.child(2)), "guess ()");
  spoken.child(2)->actionInterface()->doAction(QAccessibleActionInterface::pressAction());
  EXPECT_EQ(tree.Selected(), loop->FirstChild());
  QAccessibleInterface* gone = spoken.child(2);
  tree.Select(last);
  tree.Collapse(loop);
  EXPECT_FALSE(gone->isValid()) << "a reader may still hold it";
  EXPECT_EQ(NameOf(*gone), "");
}

TEST_F(SpokenTest, TabsTellWhichPageIsShown) {
  auto& pages = *Find<TabPages>("ComAndSrcTabPanel");
  QAccessibleInterface& spoken = Of(pages);
  EXPECT_EQ(spoken.role(), QAccessible::PageTabList);
  EXPECT_EQ(spoken.child(1)->role(), QAccessible::PageTab);
  EXPECT_EQ(NameOf(*spoken.child(1)), "Src");
  EXPECT_TRUE(spoken.child(0)->state().selected);
  spoken.child(1)->actionInterface()->doAction(QAccessibleActionInterface::pressAction());
  EXPECT_EQ(pages.ActivePage(), "SrcPanel");
  EXPECT_TRUE(spoken.child(1)->state().selected && !spoken.child(0)->state().selected);
}

TEST_F(SpokenTest, EveryControlHasAName) {
  EXPECT_EQ(Of(TheWindow()).role(), QAccessible::Window);
  EXPECT_EQ(Nameless(TheWindow()), "");
  EXPECT_EQ(NameOf(Of(*FindControl("Memo1"))), "Text");
  EXPECT_EQ(Of(*FindControl("Memo1")).role(), QAccessible::EditableText);

  Dialog dialog("Test", "Search", 300, 120);
  Label label("Label", "Folder:");
  ComboBox named("Named");
  TextBox alone("Alone");
  named.SetText("/home");
  const std::pair<Control*, Rect> places[] = {
      {&label, {10, 10, 80, 24}}, {&named, {94, 10, 180, 24}}, {&alone, {10, 80, 260, 24}}};
  for (const auto& [control, place] : places) {
    SetParent(*control, dialog.Body());
    control->SetBounds(place);
  }
  dialog.Open();
  const auto labels = Of(named).relations(QAccessible::Label);
  ASSERT_EQ(labels.size(), 1);
  EXPECT_EQ(NameOf(*labels.front().first), "Folder:");
  EXPECT_EQ(NameOf(Of(alone)), "Search");
  dialog.Close(Answer::Cancel);
}
