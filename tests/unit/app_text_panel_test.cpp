// Whatever order a person clicks and types in: a node's text is never lost and never lands in another node.
#include <gtest/gtest.h>

#include <map>
#include <random>

#include "app/document_events.h"
#include "app/main_window.h"
#include "base/text.h"
#include "document/backups.h"
#include "document/load.h"
#include "document/new_document.h"
#include "document/save.h"
#include "document/text_panel.h"
#include "outline/node_text.h"
#include "outline/panes.h"
#include "platform/dialogs.h"
#include "platform/files.h"
#include "platform/memo.h"
#include "platform/tree_view.h"
#include "platform/window.h"
#include "settings/command.h"
#include "settings/panels.h"
#include "settings/settings_store.h"

namespace {

// Empty lines around a text, and blanks at its end, are not kept.
std::string Kept(std::string_view text) {
  while (text.starts_with('\n')) text.remove_prefix(1);
  return std::string(TrimRight(text));
}

// A person at the window, who remembers what every node said when they last saw it.
class Person {
 public:
  explicit Person(unsigned seed) : random_(seed) {
    Script().on = true;
    CreateMainWindow();
    ConnectDocuments();
    LoadSettings();
    Find<Window>("Viewer")->Show();
    ProcessEvents();
    file_ = TemporaryFile("story", ".pat");
    NewDocument(MainDocument(), file_);
    for (int i = 0; i < 4; ++i) AddNode();
  }
  ~Person() { DestroyMainWindow(); }

  void Act() {
    const size_t action = Choose(14);
    done_ += std::to_string(action) + " ";
    switch (action) {
      case 0:
      case 1:
      case 2:
        return Select();
      case 3:
      case 4:
      case 5:
        return Type();
      case 6:
        return Paste();
      case 7:
        return Press("Ctrl+Z", 1 + Choose(3));
      case 8:
        return Press("Backspace", 1 + Choose(4));
      case 9:
        return MoveNode();
      case 10:
        return DeleteNode();
      case 11:
        return AddNode();
      case 12:
        return Rename();
      default:
        return Choose(2) ? Save() : Interrupt();
    }
  }

  // What the tree holds now, and what the panel shows, is what the person remembers.
  void Check() {
    const std::string& shown = Panel().Text();
    ASSERT_EQ(Kept(shown), texts_[Name()]) << "in the panel of " << Name() << " after " << done_;
    if (Choose(3)) return;
    CommitNodeTextEdit();
    size_t nodes = 0;
    for (const Node* node = Root()->Next(); node; node = node->Next(), ++nodes) {
      ASSERT_EQ(Kept(DecodeLineBreaks(GetNodeBodyText(node))), texts_[node->rec.name])
          << "in the tree at " << node->title << " after " << done_;
    }
    ASSERT_EQ(nodes, texts_.size() - texts_.count("root")) << done_;
  }

 private:
  size_t Choose(size_t count) { return std::uniform_int_distribution<size_t>(0, count - 1)(random_); }
  Tree& TheTree() { return MainDocument().tree; }
  Node* Root() { return TheTree().Root(); }
  std::string Name() { return TheTree().Selected()->rec.name; }
  Memo& Panel() { return *TextPanel().memo; }
  Node* AnyNode() { return TheTree().At(Choose(TheTree().Count())); }
  void LookAtPanel() { texts_[Name()] = Kept(Panel().Text()); }

  void Select() {
    if (Choose(2)) PaneOf(MainDocument()).view->Focus();
    Node* node = AnyNode();
    TheTree().Select(node);
    if (Choose(4) == 0) TheTree().Collapse(node->Parent() ? node->Parent() : node);
  }

  void Type() {
    constexpr const char* kWords[] = {"a", "two words ", "日本語", "if (x) {", "\t// note", "x %% y", "end\n\n", "\n"};
    Panel().Focus();
    if (Choose(2)) Panel().Select(Panel().Text().size());
    const std::string before = Panel().Text();
    const size_t caret = Panel().SelectionStart(), length = Panel().SelectionLength();
    const std::string word = kWords[Choose(std::size(kWords))];
    TypeText(word);
    std::string expected = before;
    ASSERT_EQ(Panel().Text(), expected.replace(caret, length, word)) << done_;
    LookAtPanel();
  }

  void Paste() {
    Panel().Focus();
    SetClipboardText("pasted " + std::to_string(Choose(100)) + "\nin lines");
    Panel().Paste();
    LookAtPanel();
  }

  void Press(const char* key, size_t times) {
    Panel().Focus();
    for (size_t i = 0; i < times; ++i) PressKey(key);
    LookAtPanel();
  }

  void MoveNode() {
    constexpr const char* kKeys[] = {"Shift+Left", "Shift+Right", "Ctrl+Up", "Ctrl+Down", "Shift+Up", "Esc"};
    PaneOf(MainDocument()).view->Focus();
    PressKey(kKeys[Choose(std::size(kKeys))]);
  }

  void DeleteNode() {
    Node* node = AnyNode();
    if (!node->Parent() || TheTree().Count() < 4) return;
    const Node* end = node->NextOutside();
    for (const Node* each = node; each != end; each = each->Next()) texts_.erase(each->rec.name);
    TheTree().Delete(node);
  }

  void AddNode() {
    PaneOf(MainDocument()).view->Focus();
    PressKey("Enter");
    TypeText("n" + std::to_string(++count_));
    PressKey("Enter");
    texts_[Name()];
  }

  void Rename() {
    if (!TheTree().Selected()->Parent()) return;
    const std::string before = Name();
    PaneOf(MainDocument()).view->BeginEdit();
    PaneOf(MainDocument()).view->SelectEditText(0, 0);
    TypeText("r");
    if (Choose(2)) {
      PressKey("Enter");
    } else {
      Panel().Focus();  // leaving the editor stores the title
    }
    for (const Node* node = Root(); node; node = node->Next()) {
      if (node->rec.name != "r" + before) continue;
      texts_["r" + before] = texts_[before];
      texts_.erase(before);
      return;
    }
    FAIL() << "no node is called r" << before << " after " << done_;
  }

  // The header of the root's text is new with each save.
  void Save() {
    EXPECT_TRUE(SaveDocument());
    texts_["root"] = Kept(DecodeLineBreaks(GetNodeBodyText(Root())));
    if (Choose(2) == 0) return;
    EXPECT_TRUE(LoadDocument(MainDocument(), file_));
  }

  void Interrupt() {
    constexpr const char* kItems[] = {"SystemShowNodeName", "MenuIndentTab", "SortOneLevel", "ExpandAll"};
    const char* item = kItems[Choose(std::size(kItems))];
    RunItem(item);
    if (item == kItems[0]) RunItem(item);  // and back
    AutoBackupTree();
  }

  std::mt19937 random_;
  std::map<std::string, std::string> texts_;
  std::string file_, done_;
  int count_ = 0;
};

class NodeTexts : public testing::TestWithParam<unsigned> {};

TEST_P(NodeTexts, StayWithTheirNodes) {
  Person person(GetParam());
  for (int i = 0; i < 600 && !HasFatalFailure(); ++i) {
    person.Act();
    if (!HasFatalFailure()) person.Check();
  }
}
INSTANTIATE_TEST_SUITE_P(Of, NodeTexts, testing::Range(0U, 4U));

}  // namespace
