#include "document/save.h"

#include <gtest/gtest.h>
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include "base/text.h"
#include "document/load.h"
#include "document/new_document.h"
#include "document/revision_header.h"
#include "document/save_as.h"
#include "outline/create_node.h"
#include "outline/node_text.h"
#include "outline/outline_text.h"
#include "platform/clock.h"
#include "platform/dialogs.h"
#include "platform/files.h"
#include "settings/lists.h"

namespace {

class DocumentFile : public testing::Test {
 protected:
  DocumentFile() {
    SetClock({2026, 3, 7, 9, 5, 3});
    Lists.authors.SetCurrent("me");
    Script() = {.on = true};
    NewDocument(MainTree(), folder_ + "/NewFile.pat");
  }
  ~DocumentFile() override {
    FullDisks().clear();
    Script() = {};
  }

  std::string Path(const std::string& name) const { return folder_ + "/" + name; }
  void Put(const std::string& name, std::string_view text) const {
    ASSERT_EQ(WriteFile(Path(name), ReplaceAll(text, "\n", "\r\n")), "");
  }
  std::string Get(const std::string& name) const {
    return ReplaceAll(ReadFile(Path(name)).value_or("(no file)"), "\r\n", "\n");
  }

  const std::string folder_ = TemporaryFolder();
  Tree& tree_ = MainTree().tree;
};

}  // namespace

TEST_F(DocumentFile, OpensAndSavesWithItsHeader) {
  Put("a.pat",
      "root () //  %% File: a.c CRLF Date            Author        number of nodes CRLF "
      "2005/3/7        Ada           1 CRLF  CRLF hello\n\tmain () // x %% y\n");
  ASSERT_TRUE(LoadDocument(MainTree(), Path("a.pat")));
  EXPECT_EQ(MainTree().language, kC);
  EXPECT_FALSE(MainTree().modified);
  const std::string before = Get("a.pat");
  ASSERT_TRUE(SaveDocument());
  EXPECT_EQ(Get("a.pat"), before);

  CreateNode(Place::LastChild, tree_.Root(), "count (in)", "int");
  for (int i = 0; i < 3; ++i) {
    MainTree().modified = true;
    ASSERT_TRUE(SaveDocument());
  }
  EXPECT_EQ(Get("a.pat"),
            "root () //  %% File: a.c CRLF Date            Author        number of nodes CRLF "
            "2026/3/7        me            2 CRLF 2005/3/7        Ada           1 CRLF  CRLF hello\n"
            "\tmain () // x %% y\n\tcount (in) // int\n");
  EXPECT_EQ(Lists.prevFiles.Current(), Path("a.pat"));
}
