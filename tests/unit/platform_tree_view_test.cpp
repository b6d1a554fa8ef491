#include <gtest/gtest.h>

#include <QApplication>
#include <QDragMoveEvent>
#include <QLineEdit>
#include <QMimeData>
#include <QMouseEvent>
#include <QUrl>
#include <algorithm>
#include <random>
#include <span>

#include "outline/title.h"
#include "outline/tree_rows.h"
#include "platform/dialogs.h"
#include "platform/input.h"
#include "platform/simple_controls.h"
#include "platform/toolkit.h"
#include "platform/toolkit/native.h"
#include "platform/window.h"

namespace {

struct TreeViewTest : testing::Test {
  Tree tree;
  NodeRows rows{tree};
  Window window{"Viewer", "Test"};
  TextBox field{"Field"};
  TreeView view{"Tree", rows};
  std::string events;

  TreeViewTest() {
    rows.ShowIn(&view);
    window.SetBounds({0, 0, 400, 300});
    SetParent(field, window);
    SetParent(view, window);
    view.SetBounds({0, 0, 400, 300});
    window.Show();
    view.Focus();
    tree.Expand(tree.Root());
    view.onEdited = [this](void* row, const std::string& text) {
      events += AsNode(row)->title + "=" + text + ";";
      SetNodeTitle(AsNode(row), text + " ()");
    };
    rows.onSelect = [this](Node* node) { events += "select " + node->title + ";"; };
  }
  ~TreeViewTest() override { rows.ShowIn(nullptr); }

  Node* Add(Node* parent, const std::string& title) {
    Node* node = tree.Insert(Place::LastChild, parent, "");
    SetNodeTitle(node, title);
    tree.Expand(parent);
    return node;
  }
};

}  // namespace

TEST_F(TreeViewTest, CursorKeysWalkAndFoldUnlessTheOwnerTakesThem) {
  Node* a = Add(tree.Root(), "a ()");
  Node* b = Add(a, "b ()");
  Node* c = Add(tree.Root(), "c ()");
  PressKey("End");
  EXPECT_EQ(tree.Selected(), c);
  PressKey("Up");
  EXPECT_EQ(tree.Selected(), b);
  PressKey("Left");
  EXPECT_EQ(tree.Selected(), a);
  PressKey("Left");
  EXPECT_FALSE(a->expanded);
  PressKey("Down");
  EXPECT_EQ(tree.Selected(), c);
  PressKey("PageUp");
  EXPECT_EQ(tree.Selected(), tree.Root());
  PressKey("c");
  EXPECT_EQ(tree.Selected(), tree.Root()) << "typing searches nothing";
  view.onKey = [](const KeyPress& press) { return press.key == "End"; };
  PressKey("End");
  EXPECT_EQ(tree.Selected(), tree.Root());
}

TEST_F(TreeViewTest, SelectingAFoldedNodeShowsIt) {
  Node* a = Add(tree.Root(), "a ()");
  for (int i = 0; i < 100; ++i) Add(a, "n" + std::to_string(i) + " ()");
  tree.Collapse(a);
  Node* last = a->LastChild();
  tree.Select(last);
  EXPECT_TRUE(a->expanded);
  EXPECT_GT(tree.IndexOf(AsNode(view.TopRow())), 101 - view.VisibleRowCount());
  view.SetTopRow(a->FirstChild());
  Node* top = AsNode(view.TopRow());
  EXPECT_EQ(top, a->FirstChild());
  tree.Insert(Place::Before, a, "new ()");
  EXPECT_EQ(view.TopRow(), top) << "rows that come above leave the view where it is";
}

TEST_F(TreeViewTest, TheBarBelowALongTitleDoesntHideIt) {
  for (int i = 0; i < 30; ++i) Add(tree.Root(), "short");
  for (int height = 200; height < 224; height += 4) {
    view.SetBounds({0, 0, 400, height});
    tree.Select(tree.Root());
    Node* wide = Add(tree.Root(), std::string(200, 'x'));
    ProcessEvents();
    tree.Select(wide);
    ProcessEvents();  // paints the title, which brings the bar
    ProcessEvents();
    EXPECT_LT(tree.IndexOf(wide) - tree.IndexOf(AsNode(view.TopRow())), view.VisibleRowCount()) << height;
  }
}

// Against the rows as they stand when nobody remembers any.
TEST_F(TreeViewTest, AfterAnyChangesEachRowIsWhereItIsShown) {
  std::mt19937 random(7);
  const auto below = [&](size_t limit) { return size_t(random() % limit); };
  const auto rowsNow = [&] {
    std::vector<Node*> shown;
    for (Node* node = tree.Root(); node; node = node->Next()) {
      if (node->IsVisible()) shown.push_back(node);
    }
    return shown;
  };
  constexpr Place kPlaces[] = {Place::Before, Place::After, Place::FirstChild, Place::LastChild};
  for (int step = 0; step < 3000; ++step) {
    Node* const node = tree.At(below(tree.Count()));
    Node* const other = tree.At(below(tree.Count()));
    const Place place = kPlaces[below(4)];
    switch (below(tree.Count() < 200 ? 10 : 12)) {
      case 0:
        tree.Move(node, place, other);
        break;
      case 1:
        tree.Expand(node);
        break;
      case 2:
        tree.Collapse(node);
        break;
      case 3:  // without an event of its own
        SetExpanded(node, !node->expanded);
        tree.FoldsChanged();
        break;
      case 4: {
        std::vector<Node*> children;
        for (Node* child = node->FirstChild(); child; child = child->NextSibling()) children.push_back(child);
        std::ranges::shuffle(children, random);
        tree.Reorder(node, children);
        break;
      }
      case 5:
        tree.Select(node);
        break;
      case 10:
      case 11:
        if (node != tree.Root()) tree.Delete(node);
        break;
      default:
        tree.Insert(place, other, std::to_string(step));
    }
    if (below(3) == 0) continue;  // several changes between two looks
    const std::vector<Node*> expected = rowsNow();
    const size_t any = below(expected.size());
    ASSERT_TRUE(std::ranges::equal(rows.Rows(), expected)) << step;
    std::vector<Node*> seen;
    for (int y = 0; y < 300; y += 4) {
      Node* const row = AsNode(view.RowAt({100, y}));
      if (row && (seen.empty() || seen.back() != row)) seen.push_back(row);
    }
    const auto top = std::ranges::find(expected, seen.front());
    ASSERT_GE(seen.size(), std::min(expected.size(), view.VisibleRowCount())) << step;
    ASSERT_TRUE(size_t(expected.end() - top) >= seen.size() && std::ranges::equal(seen, std::span(top, seen.size())))
        << step;
    if (below(5) == 0) view.SetTopRow(expected[any]);
  }
}

TEST_F(TreeViewTest, TheTitleEditorCommitsWhenItIsLeft) {
  Node* a = Add(tree.Root(), "a ()");
  Node* b = Add(tree.Root(), "日本 ()");
  field.onEnter = [this] { events += "keyboard elsewhere;"; };
  QApplication::setActiveWindow(MainWidget());
  tree.Select(a);
  events.clear();

  view.BeginEdit();
  EXPECT_TRUE(view.IsEditing());
  EXPECT_FALSE(view.HasFocus());
  EXPECT_EQ(FocusedControl(), &view);
  view.SetEditText("one");
  tree.Select(b);
  EXPECT_FALSE(view.IsEditing());
  EXPECT_TRUE(view.HasFocus());
  EXPECT_EQ(events, "a ()=one;select 日本 ();");

  events.clear();
  view.onEditing = [](void*) -> EditedRow { return {"日本語"}; };
  view.BeginEdit();
  EXPECT_EQ(view.EditSelectionLength(), 9u);
  view.SelectEditText(3, 3);
  TypeText("ほん");
  EXPECT_EQ(view.EditText(), "日ほん語");
  EXPECT_EQ(view.EditSelectionStart(), 9u);
  PressKey("Enter");
  EXPECT_EQ(events, "日本 ()=日ほん語;");

  events.clear();
  view.BeginEdit();
  TypeText("x");
  PressKey("Esc");
  EXPECT_EQ(events, "");
  EXPECT_FALSE(view.IsEditing());

  view.BeginEdit();
  tree.Delete(b);
  EXPECT_FALSE(view.IsEditing());
  EXPECT_EQ(events, "select one ();");

  view.BeginEdit();
  QApplication::setActiveWindow(nullptr);
  view.EndEdit(true);  // by a save, for one
  QApplication::setActiveWindow(MainWidget());
  EXPECT_EQ(FocusedControl(), &view);
}

TEST_F(TreeViewTest, AClickEditsOnlyWhatTheUserSelected) {
  Node* a = Add(tree.Root(), "a ()");
  Node* b = Add(tree.Root(), "b ()");
  const auto opens = [&](const Node* node) {
    Point place{200, 0};
    while (view.RowAt(place) != node) ++place.y;
    Click(view, place);
    ProcessEvents();
    EXPECT_EQ(tree.Selected(), node);
    const bool isOpen = view.IsEditing();
    if (isOpen) PressKey("Esc");
    return isOpen;
  };
  Script().on = true;
  tree.Select(a);  // as a command does
  EXPECT_FALSE(opens(a));
  EXPECT_TRUE(opens(a));
  EXPECT_FALSE(opens(b));
  PressKey("Up");
  EXPECT_TRUE(opens(a));
  Script().on = false;
}

// A check mark is set where two quick clicks mean to set it, and no text opens instead.
TEST_F(TreeViewTest, TheSecondOfTwoClicksIsAPressToo) {
  std::string heard;
  bool isTaken = false;
  view.onPress = [&](void*, Point) {
    heard += "press ";
    return isTaken;
  };
  view.onRowDoubleClick = [&](void*) {
    heard += "open ";
    return true;
  };
  const auto doubleClick = [&] {
    heard.clear();
    for (const QEvent::Type type :
         {QEvent::MouseButtonPress, QEvent::MouseButtonRelease, QEvent::MouseButtonDblClick}) {
      QMouseEvent event(type, {40, 5}, {40, 5}, Qt::LeftButton, Qt::LeftButton, Qt::NoModifier);
      QApplication::sendEvent(view.Native().surface, &event);
    }
    return heard;
  };
  EXPECT_EQ(doubleClick(), "press press open ");
  isTaken = true;
  EXPECT_EQ(doubleClick(), "press press ");
}

TEST_F(TreeViewTest, DragsCarryTheirSourceAndKeys) {
  Node* a = Add(tree.Root(), "a ()");
  Node* b = Add(tree.Root(), "b ()");
  TreeDrop seen;
  view.onDrop = [&](const TreeDrop& drop) {
    seen = drop;
    EXPECT_TRUE(HeldKeys().shift);
  };
  Script().on = true;  // the toolkit still holds what a test before this one pressed
  view.Drag(a, view, b, {.shift = true}, -7);
  EXPECT_EQ(seen.row, b);
  EXPECT_EQ(seen.fromView, "Tree");
  EXPECT_EQ(seen.movedRight, -7);
  EXPECT_FALSE(HeldKeys().shift);
  Script().on = false;
  seen = {};
  view.onDragOver = [](const TreeDrop&) { return false; };
  view.Drag(a, view, b, {});
  EXPECT_EQ(seen.row, nullptr);
}

TEST_F(TreeViewTest, ADragThatRestsAtTheEdgeHearsWhichRowsComeUnderIt) {
  for (int i = 0; i < 100; ++i) Add(tree.Root(), "row ()");
  const void* over = nullptr;
  view.onDrop = [](const TreeDrop&) {};
  view.onDragOver = [&](const TreeDrop& drop) {
    over = drop.row;
    return true;
  };
  QWidget& surface = *view.Native().surface;
  const QPoint place(100, surface.height() - 5);
  QCursor::setPos(surface.mapToGlobal(place));
  QMimeData dragged;
  dragged.setData(kRowMime, {});
  dragged.setUrls({QUrl::fromLocalFile("/bed.jpg")});
  QDragEnterEvent enter(place, Qt::CopyAction, &dragged, Qt::LeftButton, Qt::NoModifier);
  QApplication::sendEvent(&surface, &enter);
  QDragMoveEvent move(place, Qt::CopyAction, &dragged, Qt::LeftButton, Qt::NoModifier);
  QApplication::sendEvent(&surface, &move);
  const void* const first = over;
  ASSERT_TRUE(first);
  while (view.TopRow() == tree.Root()) QApplication::processEvents(QEventLoop::WaitForMoreEvents);
  EXPECT_NE(over, first);
  EXPECT_EQ(over, view.RowAt({place.x(), place.y()}));
}

TEST_F(TreeViewTest, FilesAreNoTitle) {
  std::string dropped;
  window.onFilesDropped = [&](const std::vector<std::string>& files, Point) { dropped += files.front(); };
  tree.Select(Add(tree.Root(), "a ()"));
  view.BeginEdit();
  QWidget& editor = *view.Native().surface->findChild<QLineEdit*>();
  QMimeData file;
  file.setUrls({QUrl::fromLocalFile("/bed.jpg")});
  file.setText("file:///bed.jpg");  // as file managers say it, too
  QDragEnterEvent enter({5, 5}, Qt::CopyAction, &file, Qt::LeftButton, Qt::NoModifier);
  QApplication::sendEvent(&editor, &enter);
  QDropEvent drop({5, 5}, Qt::CopyAction | Qt::MoveAction, &file, Qt::LeftButton, Qt::ShiftModifier);
  ASSERT_EQ(drop.proposedAction(), Qt::MoveAction);
  QApplication::sendEvent(&editor, &drop);
  EXPECT_EQ(view.EditText(), "a ()");
  EXPECT_EQ(dropped, "/bed.jpg");
  EXPECT_EQ(drop.dropAction(), Qt::CopyAction) << "it is still where it was";
}
