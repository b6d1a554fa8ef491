#include "editing/folder_nodes.h"

#include <filesystem>

#include "document_fixture.h"

namespace {

TEST_F(DocumentTest, AddsEachFolderOnce) {
  MakeFolders(Path("top/below"));
  Put("top/below/a.txt", "");
  std::filesystem::create_directory_symlink(Path("top"), Path("top/below/round"));
  AddPathToTree(document_, tree_.Root(), Path("top"), 99);
  EXPECT_EQ(Shape(tree_), "top () .below () ..a.txt (){ %% " + Path("top/below/a.txt") + "} ..round ()");
  MakeFolders(Path("empty"));
  EXPECT_EQ(AddPathToTree(document_, tree_.Root(), Path("empty"), 1), nullptr);
  EXPECT_EQ(tree_.Count(), 5u);
}

}  // namespace
