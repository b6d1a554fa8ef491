// A folder of its own, an empty main document in it, a fixed day and dialogs that are answered in advance.
#pragma once

#include <gtest/gtest.h>

#include <filesystem>

#include "base/text.h"
#include "document/load.h"
#include "document/new_document.h"
#include "outline/node_text.h"
#include "platform/clock.h"
#include "platform/dialogs.h"
#include "platform/files.h"
#include "settings/lists.h"

class DocumentTest : public testing::Test {
 protected:
  DocumentTest() {
    SetClock({2026, 3, 7, 9, 5, 3});
    Lists.authors.SetCurrent("me");
    Script().on = true;
    Script().log.clear();
    std::filesystem::remove_all(folder_);
    MakeFolders(folder_);
    WriteFile(SettingsFolder() + "/trusted", folder_ + "\n");
    NewDocument(MainDocument(), Path("NewFile.pat"));
  }
  ~DocumentTest() override { FullDisks().clear(); }

  std::string Path(std::string_view name) const { return folder_ + "/" + std::string(name); }
  // Files as they are written here end their lines with "\n".
  void Put(std::string_view name, std::string_view text) const {
    ASSERT_EQ(WriteFile(Path(name), ReplaceAll(text, "\n", "\r\n")), "");
  }
  std::string Get(std::string_view name) const {
    return ReplaceAll(ReadFile(Path(name)).value_or("(no file)"), "\r\n", "\n");
  }
  void Open(std::string_view text) {
    Put("a.pat", text);
    ASSERT_TRUE(LoadDocument(MainDocument(), Path("a.pat")));
  }
  static void AnswerWith(std::deque<std::string> answers) { Script().answers = std::move(answers); }

  // Levels, titles and texts behind the root.
  static std::string Shape(const Tree& tree) {
    std::string shape;
    for (const Node* node = tree.At(1); node; node = node->Next()) {
      shape.append(node->Level() - 1, '.').append(node->title);
      if (!node->text.empty()) shape.append("{").append(node->text).append("}");
      shape += node->Next() ? " " : "";
    }
    return shape;
  }

  const std::string folder_ = TemporaryFolder() + "/documents";
  Document& document_ = MainDocument();
  Tree& tree_ = MainDocument().tree;
};
