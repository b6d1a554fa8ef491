#include <gtest/gtest.h>

#include "platform/menu.h"

TEST(MenuCaptions, MarkTheirLetterWithinTheWords) {
  std::vector<MenuEntry> entries;
  for (const char* caption : {"New(&N)", "Save As(&A)...", "Save(&S)", "Exit(&Z)", "", "&Replace", "sort tree(&S)",
                              "A && B(&B)", "-> Web2(&2)", "Cut only"}) {
    entries.push_back({.caption = caption});
  }
  entries.push_back({.caption = "virtual(&V)", .verbatim = true});
  entries.push_back({.caption = "3 R&&D", .verbatim = true});
  DealLetters(entries);
  std::vector<std::string> captions;
  for (const MenuEntry& entry : entries) captions.push_back(EnglishCaption(entry));
  EXPECT_EQ(captions, (std::vector<std::string>{"&New", "Save &As...", "&Save", "&Exit", "", "&Replace", "Sort &tree",
                                                "A && &B", "-> Web&2", "&Cut only", "&virtual", "3 R&&D"}));
}

TEST(MenuCaptions, KeepTheFirstOfSeveralLikeLettersInJapanese) {
  std::string taken;
  std::vector<std::string> captions;
  for (const char* caption : {"ｿｰｽ生成(&I)", "DebugPrint 生成(&i)...", "A && B", "設定(&S)"}) {
    captions.push_back(JapaneseCaption({.caption = caption}, taken));
  }
  EXPECT_EQ(captions, (std::vector<std::string>{"ｿｰｽ生成(&I)", "DebugPrint 生成...", "A && B", "設定(&S)"}));
}
