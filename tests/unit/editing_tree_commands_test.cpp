// Outlines and what a command makes of them: tests/cases/tree_*.txt. A case begins with "== name | item", behind
// it "+ctrl" or "+shift", a language and the answers to questions. Then comes the outline, a line "--", and the outline
// afterwards. In front of each line two columns tell its state: ">" selected, "*" marked, "#" both; "+" folded. A line
// "-- clipboard" leads in what is on the clipboard, before and afterwards.
#include <gtest/gtest.h>

#include <algorithm>

#include "app/document_events.h"
#include "app/main_window.h"
#include "base/text.h"
#include "document/new_document.h"
#include "editing/edit.h"
#include "outline/outline_text.h"
#include "outline/pictures.h"
#include "outline/title.h"
#include "platform/clock.h"
#include "platform/dialogs.h"
#include "platform/files.h"
#include "platform/window.h"
#include "settings/command.h"
#include "settings/lists.h"
#include "settings/menu_model.h"
#include "settings/settings_store.h"

namespace {

struct Case {
  std::string name, item, language = "Text", answers;
  std::string outline[2], clipboard[2];
  bool checksClipboard = false;
};

std::string ReadCaseFiles() {
  const std::string folder = QZ_SOURCE_DIR "/tests/cases";
  std::string text;
  for (const FolderEntry& file : ListFolder(folder)) {
    if (file.name.starts_with("tree_")) text += ReadFile(folder + "/" + file.name).value_or("");
  }
  return text;
}

std::vector<Case> ReadCases() {
  std::vector<Case> cases;
  std::string* part = nullptr;
  for (const std::string& line : Lines(ReadCaseFiles())) {
    if (line.starts_with("== ")) {
      const std::vector<std::string> fields = Split(line.substr(3), " | ");
      cases.push_back({fields.at(0), fields.at(1)});
      if (fields.size() > 2) cases.back().language = fields[2];
      if (fields.size() > 3) cases.back().answers = fields[3];
      part = &cases.back().outline[0];
    } else if (line == "--") {
      part = &cases.back().outline[1];
    } else if (line == "-- clipboard") {
      const bool after = part == &cases.back().outline[1];
      part = &cases.back().clipboard[after];
      if (after) cases.back().checksClipboard = true;
    } else if (part && !line.empty()) {
      part->append(line).append("\n");
    }
  }
  return cases;
}

void Build(Document& document, const std::string& outline) {
  std::string text;
  for (const std::string& line : Lines(outline)) text += line.substr(2) + "\n";
  ParseTreeFile(document.tree, text);
  for (Node* node = document.tree.Root(); node; node = node->Next()) {
    ParseNodeTitle(node);
    node->expanded = node->HasChildren();
  }
  UpdateTreeImages(document.tree);
  size_t index = 0;
  for (const std::string& line : Lines(outline)) {
    Node* node = document.tree.At(index++);
    if (line[0] == '>' || line[0] == '#') document.tree.Select(node);
    if (line[0] == '*' || line[0] == '#') SetMark(document, node);
    if (line[1] == '+') node->expanded = false;
  }
}

std::string Show(const Document& document) {
  std::string text;
  for (const Node* node = document.tree.Root(); node; node = node->Next()) {
    const bool selected = node == document.tree.Selected(), marked = node == document.marked;
    text += selected && marked ? '#' : selected ? '>' : marked ? '*' : ' ';
    text += node->HasChildren() && !node->expanded ? '+' : ' ';
    AppendNodeLine(text, node, node->Level());
  }
  return text;
}

TEST(TreeCommands, DoAsWritten) {
  SetClock({2026, 3, 7, 9, 5, 3});
  LoadSettings();
  Lists.authors.SetCurrent("me");
  Document& document = MainDocument();
  for (const Case& each : ReadCases()) {
    SCOPED_TRACE(each.name);
    NewDocument(document, "/tmp/demo.pat");
    document.language = LangCodeFromName(each.language);
    Build(document, each.outline[0]);
    document.SetModified(false);
    SetClipboardText(each.clipboard[0]);
    Script().on = true;
    Script().answers.clear();
    for (const std::string& answer : Split(each.answers, ", ")) {
      if (!answer.empty()) Script().answers.push_back(answer);
    }
    const std::vector<std::string> item = Split(each.item, " ");
    const auto has = [&](std::string_view word) { return std::ranges::find(item, word) != item.end(); };
    const MenuItem* found = FindItem(item[0]);
    ASSERT_TRUE(found) << item[0];
    const int index = item.size() > 1 ? static_cast<int>(ToNumber(item.back()).value_or(0)) : 0;
    EXPECT_TRUE(RunItem(*found, has("+ctrl"), has("+shift"), "", index)) << "no command";
    EXPECT_EQ(Show(document), each.outline[1]);
    if (each.checksClipboard) {
      EXPECT_EQ(ClipboardText(), each.clipboard[1]);
    }
  }
  NewDocument(document, "");
}

// --- Any command on any selection

void CollectItems(const MenuItem& menu, std::vector<const MenuItem*>& items) {
  for (const MenuItem* child : menu.children) {
    if (!child->command.empty() && FindCommand(child->command)) items.push_back(child);
    CollectItems(*child, items);
  }
}

void ExpectSound(const Tree& tree) {
  size_t count = 0;
  bool holdsSelection = false;
  for (const Node* node = tree.Root(); node; node = node->Next()) {
    ++count;
    holdsSelection = holdsSelection || node == tree.Selected();
    EXPECT_EQ(node->Level(), node->Parent() ? node->Parent()->Level() + 1 : 0);
    const Node* last = nullptr;
    for (const Node* child = node->FirstChild(); child; last = child, child = child->NextSibling()) {
      EXPECT_EQ(child->Parent(), node);
      EXPECT_EQ(child->PrevSibling(), last);
    }
    EXPECT_EQ(node->LastChild(), last);
  }
  EXPECT_EQ(count, tree.Count());
  EXPECT_TRUE(holdsSelection);
}

// On the root, the last node, marked ranges of every shape, an empty document and an empty clipboard.
TEST(TreeCommands, LeaveASoundTreeWhereverTheyRun) {
  const std::string outline =
      "  root ()\n  \ta () // int %% x\ty\n  \t\tb (in) &\n  \t\tc () -\n  \t\t\td ()\n +\t_note ()\n  \t\te ()\n"
      "  \tf () +\n  \t\tg (out)\n  \t\t_text () // %% one CRLF two\n";
  const std::pair<size_t, size_t> places[] = {{0, 99}, {1, 99}, {9, 99}, {2, 3}, {4, 1},
                                              {8, 2},  {3, 9},  {0, 4},  {4, 4}};
  std::vector<const MenuItem*> items;
  for (const MenuItem* menu : TopMenus()) {
    if (menu->name == "Tree" || menu->name == "Edit1") CollectItems(*menu, items);
  }
  for (const char* popup : {"PopupMenu1", "PopupMenu4"}) CollectItems(*FindPopup(popup), items);
  ASSERT_GT(items.size(), 200u);
  CreateMainWindow();
  ConnectDocuments();
  Document& document = MainDocument();
  for (const MenuItem* item : items) {
    if (item->name == "Save1" || item->name.starts_with("PopSave") || item->name.starts_with("PopOverWrite")) continue;
    for (const char* clipboard : {"", "x ()\n\ty () // z\n"}) {
      for (const auto& [selected, marked] : places) {
        SCOPED_TRACE(item->name + " on " + std::to_string(selected) + ", mark " + std::to_string(marked));
        NewDocument(document, TemporaryFolder() + "/sound/demo.pat");
        document.language = kText;
        SetMark(document, nullptr);
        Build(document, outline);
        document.tree.Select(document.tree.At(selected));
        SetMark(document, document.tree.At(marked));
        SetClipboardText(clipboard);
        Script().on = true;
        Script().answers = {"ok"};
        RunItem(*item, false, false, "", 1);
        ExpectSound(document.tree);
        if (HasFailure()) return;
      }
      NewDocument(document, TemporaryFolder() + "/sound/demo.pat");
      RunItem(*item, false, false);
      ExpectSound(document.tree);
    }
  }
  NewDocument(document, "");
  DestroyMainWindow();
}

}  // namespace
