#include <gtest/gtest.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <cerrno>

#include "base/text.h"
#include "platform/files.h"

namespace {

bool keepsNoModes = false;

}  // namespace

// In place of the system's: some shared disks refuse to change a mode.
extern "C" int fchmod(int descriptor, mode_t mode) noexcept {
  if (keepsNoModes) return errno = ENOTSUP, -1;
  return static_cast<int>(syscall(SYS_fchmod, descriptor, mode));
}

namespace {

struct Files : testing::Test {
  std::string folder = TemporaryFile("files", "");
  Files() { MakeFolders(folder); }
  std::string Path(const std::string& name) const { return folder + "/" + name; }
};

mode_t ModeOf(const std::string& path) {
  struct stat status = {};
  stat(path.c_str(), &status);
  return status.st_mode & 07777;
}

}  // namespace

TEST_F(Files, AreReplacedWholeBehindTheirLinkWithTheirMode) {
  ASSERT_EQ(WriteFile(Path("real"), std::string(100'000, 'a')), "");
  chmod(Path("real").c_str(), 0750);
  ASSERT_EQ(symlink("real", Path("link").c_str()), 0);
  EXPECT_EQ(WriteFile(Path("link"), std::string("b\0c", 3)), "");
  EXPECT_EQ(ReadFile(Path("real")), std::string("b\0c", 3));
  EXPECT_EQ(ModeOf(Path("real")), 0750u);
  EXPECT_EQ(ListFolder(folder).size(), 2u) << "a temporary file was left";

  ASSERT_EQ(symlink("later", Path("dangling").c_str()), 0);
  EXPECT_EQ(WriteFile(Path("dangling"), "x"), "");
  EXPECT_EQ(ReadFile(Path("later")), "x");

  EXPECT_NE(WriteFile(folder, "x"), "");
  EXPECT_NE(WriteFile(Path("missing/file"), "x"), "");
  EXPECT_EQ(ReadFile(folder), std::nullopt);
  EXPECT_EQ(WriteFile("/dev/null", "x"), "");
  EXPECT_EQ(ReadFile("/dev/null"), std::nullopt);
  ASSERT_EQ(mkfifo(Path("pipe").c_str(), 0600), 0);
  EXPECT_EQ(ReadFile(Path("pipe")), std::nullopt) << "and it comes back from there";
}

TEST_F(Files, AreCopiedAsPrivateAsTheyAre) {
  for (const std::string name : {"diary", "plan", "old"}) WriteFile(Path(name), name);
  chmod(Path("diary").c_str(), 0600);
  chmod(Path("plan").c_str(), 0444);
  chmod(Path("old").c_str(), 0664);
  EXPECT_EQ(CopyFile(Path("diary"), Path("new")), "");
  EXPECT_EQ(WriteFile(Path("old"), "diary", Path("diary")), "");
  EXPECT_EQ(CopyFile(Path("plan"), Path("other")), "");
  EXPECT_EQ(ModeOf(Path("new")), 0600u);
  EXPECT_EQ(ModeOf(Path("old")), 0600u);
  EXPECT_EQ(ModeOf(Path("other")) & 0644, 0644u) << "and can be written again";
}

TEST_F(Files, AreReplacedWhereNoModesAreKept) {
  ASSERT_EQ(WriteFile(Path("plan"), "old"), "");
  keepsNoModes = true;
  EXPECT_EQ(WriteFile(Path("plan"), "new"), "");
  keepsNoModes = false;
  EXPECT_EQ(ReadFile(Path("plan")), "new");
}

TEST_F(Files, SurviveAFullDisk) {
  WriteFile(Path("old"), "old");
  FullDisks() = {folder};
  for (const std::string& error : {WriteFile(Path("old"), "new"), AppendToFile(Path("old"), "new"),
                                   CopyFile(Path("old"), Path("copy")), WriteFile(Path("new"), "new")}) {
    EXPECT_EQ(error, "No space left on device");
  }
  FullDisks() = {Path("other")};
  EXPECT_EQ(AppendToFile(Path("old"), "+"), "");
  FullDisks().clear();
  EXPECT_EQ(ReadFile(Path("old")), "old+");
  EXPECT_FALSE(FileExists(Path("new")));
}

TEST_F(Files, AreFoundByTheirStoredNames) {
  MakeFolders(Path("Lib/Deep"));
  MakeFolders(Path("docs"));
  WriteFile(Path("Lib/Part.PAT"), "");
  WriteFile(Path("Lib/Deep/x.txt"), "");
  const struct {
    const char *from, *stored, *found;
  } cases[] = {
      {"docs", "..\\lib\\part.pat", "Lib/Part.PAT"}, {"", "LIB\\deep\\X.TXT", "Lib/Deep/x.txt"},
      {"Lib", "Part.PAT", "Lib/Part.PAT"},           {"Lib", "D:\\Projects\\Old\\Deep\\x.txt", "Lib/Deep/x.txt"},
      {"Lib", "D:\\gone\\New.pat", "Lib/New.pat"},   {"docs", "new\\file.txt", "docs/new/file.txt"},
      {"docs", "..\\LIB\\new.txt", "Lib/new.txt"},
  };
  for (const auto& each : cases) {
    const std::string from = *each.from ? Path(each.from) : folder;
    const std::string found = ResolveFile(from, each.stored);
    EXPECT_EQ(found, Path(each.found)) << each.stored;
  }
  EXPECT_EQ(ResolveFile("/", UpperCase(Path("lib/part.pat"))), Path("Lib/Part.PAT"));
}

TEST_F(Files, AreNotLookedForByTexts) {
  for (const char* piece : {"http://a.org/b/c.html CRLF ", "C:/a/b/c ", "../", "/", "\\"}) {
    std::string text = "C:";
    while (text.size() < 5'000'000) text += piece;
    EXPECT_FALSE(FileExists(ResolveFile(folder, text)));  // at once
  }
}

TEST_F(Files, AreFoundAsSoonAsTheyAppear) {
  MakeOld(folder);  // so that its listing is kept
  for (int i = 0; i < 100; ++i) {
    const std::string name = "new" + std::to_string(i);
    EXPECT_EQ(FindInFolder(folder, UpperCase(name)), "");
    WriteFile(Path(name), "");
    EXPECT_EQ(FindInFolder(folder, UpperCase(name)), Path(name));
    DeleteFile(Path(name));
  }
}
