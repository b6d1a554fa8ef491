#include <gtest/gtest.h>

#include "base/text.h"
#include "platform/dialogs.h"
#include "platform/files.h"
#include "platform/ini_file.h"
#include "settings/lists.h"
#include "settings/option.h"
#include "settings/shared_files.h"

namespace {

struct ListsTest : testing::Test {
  void SetUp() override {
    for (StoredList* each : AllLists()) each->entries.clear();
    Script().on = true;
    Script().log.clear();
  }
  void TearDown() override { Script().on = false; }
};

std::string Keys(const std::vector<StoredEntry>& entries) {
  std::string keys;
  for (const StoredEntry& each : entries) keys += (keys.empty() ? "" : " ") + each.key;
  return keys;
}

std::vector<StoredEntry> Entries(std::string_view keys) {
  std::vector<StoredEntry> entries;
  for (const std::string& key : Split(keys, " ")) {
    if (!key.empty()) entries.push_back({.key = key});
  }
  return entries;
}

}  // namespace

TEST_F(ListsTest, AnEntryMovesToTheTopWithAllItsFields) {
  for (const char* file : {"/c", "/b", "/a"})
    Lists.prevFiles.Add({.key = file, .title = file, .stamp = 1, .position = 7});
  Lists.prevFiles.Add({.key = "/c", .title = "C", .stamp = 9, .position = 3});
  EXPECT_EQ(Keys(Lists.prevFiles.entries), "/c /a /b");
  const StoredEntry top{.key = "/c", .title = "C", .stamp = 9, .position = 3, .counter = 2};
  EXPECT_EQ(Lists.prevFiles.entries.front(), top);
  Lists.prevFiles.Remove(1);
  EXPECT_EQ(Lists.prevFiles.entries[1].position, 7);
}

TEST_F(ListsTest, AFullHistoryForgetsButFavouritesRefuse) {
  for (int i = 0; i < 61; ++i) AddRecentImageFile("/" + std::to_string(i), "");
  EXPECT_EQ(Lists.prevImageFiles.entries.size(), 60u);
  EXPECT_EQ(Lists.prevImageFiles.entries.front().key, "/60");

  for (int i = 0; i < 101; ++i) AddFavoriteURL("http://h/" + std::to_string(i), "");
  EXPECT_EQ(Lists.bookMarks.entries.size(), 100u);
  EXPECT_FALSE(IsFavoriteURL("http://h/100"));
  ASSERT_EQ(Script().log.size(), 1u);
  EXPECT_TRUE(Script().log[0].starts_with("Please delete (Ctrl+click) not used favorite URL"));
}

TEST_F(ListsTest, FavouriteSitesKeepTheirTitleAndTheirSet) {
  AddFavoriteURL("http://h/page?q=1", "");
  EXPECT_EQ(Lists.bookMarks.entries[0].title, "http://h/page...");
  AddFavoriteURL("http://h/page?q=1", "Page");
  AddFavoriteURL("http://h/page?q=1", "");
  EXPECT_EQ(Lists.bookMarks.entries[0].title, "Page");
  CountFavoriteURL("http://h/page?q=1");
  CountFavoriteURL("http://h/other");
  EXPECT_EQ(Lists.bookMarks.entries[0].counter, 4);

  Lists.hiddenBookMarkMode = true;
  AddFavoriteURL("http://hidden", "");
  AddFavoriteURL("http://second", "", false);
  Lists.hiddenBookMarkMode = false;
  EXPECT_EQ(Keys(Lists.hiddenBookMarks.entries), "http://hidden");
  EXPECT_EQ(Keys(Lists.bookMarks3.entries), "http://second");
  EXPECT_EQ(Lists.bookMarks.entries.size(), 1u);
}

TEST_F(ListsTest, RecentFilesLeaveOutWhatCannotBeOpenedAgain) {
  AddRecentFile("/work/NewFile.txt", 0);
  AddRecentFile("/media/stick/a.txt", 0);
  EXPECT_TRUE(Lists.prevEditFiles.entries.empty());
  AddRecentFile(R"(C:\work\A.TXT)", 0);
  AddRecentFile("/work/a.txt", 0);
  AddRecentFile("/work/A.txt", 0);
  AddRecentFile(R"(c:\Work\a.txt)", 5);
  EXPECT_EQ(Keys(Lists.prevEditFiles.entries), R"(C:\work\A.TXT /work/A.txt /work/a.txt)");
  EXPECT_EQ(Lists.prevEditFiles.entries[0].position, 5);
}

TEST_F(ListsTest, SortByEachKey) {
  StoredList list{Lists.prevFiles.row, {}};
  const std::vector<StoredEntry> entries = {{.key = "/z/b.txt", .title = "B", .stamp = 1, .counter = 2},
                                            {.key = "/a/c.TXT", .stamp = 3, .counter = 2},
                                            {.key = "/b/a.doc", .title = "a", .stamp = 2, .counter = 1},
                                            {.key = "/y/d", .title = "C", .stamp = 3, .counter = 5}};
  const std::pair<SortBy, const char*> cases[] = {
      {SortBy::Title, "/b/a.doc /z/b.txt /a/c.TXT /y/d"},    {SortBy::Key, "/a/c.TXT /b/a.doc /y/d /z/b.txt"},
      {SortBy::FileName, "/b/a.doc /z/b.txt /a/c.TXT /y/d"}, {SortBy::Suffix, "/y/d /b/a.doc /a/c.TXT /z/b.txt"},
      {SortBy::Counter, "/y/d /z/b.txt /a/c.TXT /b/a.doc"},  {SortBy::Date, "/a/c.TXT /y/d /b/a.doc /z/b.txt"}};
  for (const auto& [by, expected] : cases) {
    list.entries = entries;
    list.Sort(by);
    EXPECT_EQ(Keys(list.entries), expected) << static_cast<int>(by);
  }
  list.entries = Entries(R"(b "a c)");
  list.Sort(SortBy::Key);
  EXPECT_EQ(Keys(list.entries), R"("a b c)");
}

TEST_F(ListsTest, AnyTextComesBackFromItsFile) {
  const std::string path = TemporaryFile("lists", ".ini");
  const std::vector<std::string> texts = {"plain", " a ",  R"("quoted")", R"(")",     R"("")", "two\nlines", R"( "x" )",
                                          "=",     "[QZ]", ";",           "日本語 ①", "a\"",   "$1F"};
  for (const std::string& text : texts) {
    Lists.replaces.entries.push_back({.key = text, .second = text, .stamp = 4});
    Lists.prevURLs.entries.push_back({.key = text, .title = text});
    Lists.prevKeywords.entries.push_back({.key = text});
    Lists.prevKeywords.entries.push_back({});
  }
  IniFile file(path);
  for (StoredList* each : {&Lists.replaces, &Lists.prevURLs, &Lists.prevKeywords}) each->Save(file);
  EXPECT_EQ(file.Save(), "");
  for (StoredList* each : {&Lists.replaces, &Lists.prevURLs, &Lists.prevKeywords}) {
    const std::vector<StoredEntry> saved = each->entries;
    each->Load(IniFile(path));
    ASSERT_EQ(each->entries.size(), texts.size()) << each->row.name;
    for (size_t i = 0; i < texts.size(); ++i) {
      EXPECT_EQ(each->entries[i].key, texts[i]);
      EXPECT_EQ(each->entries[i].second, each->row.second ? texts[i] : "");
      EXPECT_EQ(each->entries[i].title, each->row.title ? texts[i] : "");
    }
  }
}

TEST_F(ListsTest, ADamagedCountCostsNoEntry) {
  const std::string path = TemporaryFile("lists", ".ini");
  const std::pair<const char*, const char*> cases[] = {
      {"3", "a b c"}, {"250", "a b c d"}, {"x", "a b c d"},         {"2", "a b"},
      {"-1", ""},     {"0", ""},          {"2147483647", "a b c d"}};
  for (const auto& [count, expected] : cases) {
    WriteFile(path, std::string("[QZ]\r\nNumOfGrepStrs=") + count +
                        "\r\nGrepStrs1=a\r\nGrepStrs2=b\r\nGrepStrs3=c\r\nGrepStrs4=d\r\nGrepStrs6=f\r\n");
    Lists.grepStrs.Load(IniFile(path));
    EXPECT_EQ(Keys(Lists.grepStrs.entries), expected) << count;
  }
}

TEST_F(ListsTest, TwoCopiesKeepEachOthersEntries) {
  struct {
    const char *before, *ours, *theirs, *merged;
  } cases[] = {
      {"a b", "a b", "n a b", "n a b"},      // only they added
      {"a b", "n a b", "a b", "n a b"},      // only we did
      {"a b", "m a b", "n a b", "m n a b"},  // both: ours is the value in force
      {"a b c", "a c", "a b c n", "a c n"},  // what we removed stays away
      {"a b c", "m a b c", "a c", "m a c"},  // and so does what they removed
      {"", "a", "b", "a b"},
      {"a b", "b a", "n a b", "b n a"},
  };
  for (const auto& each : cases) {
    EXPECT_EQ(Keys(MergeEntries(Entries(each.ours), Entries(each.before), Entries(each.theirs))), each.merged);
  }
}
