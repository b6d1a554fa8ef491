#include <gtest/gtest.h>
#include <chrono>
#include <filesystem>

#include "outline/dated_entries.h"
#include "platform/files.h"
#include "platform/ini_file.h"
#include "settings/lists.h"
#include "settings/option.h"
#include "settings/settings.h"
#include "settings/settings_store.h"
#include "settings/tool_paths.h"

namespace {

struct SettingsTest : testing::Test {
  std::string file = SettingsFolder() + "/QZ.INI";
  void SetUp() override {
    for (const char* name : {"QZ.INI", "QZHIST.INI", "QZKEY.INI", "QZHIDDENBOOKMARK.INI"}) {
      DeleteFile(SettingsFolder() + "/" + name);
    }
    LoadSettings();
  }
  void TearDown() override { SetUp(); }

  std::string Stored(const char* key) const { return IniFile(file).Read(key).value_or("(none)"); }
  void Change(const char* name, const char* key, const char* value) const {
    IniFile other(SettingsFolder() + "/" + name);
    other.Write(key, value);
    other.Save();
  }
};

}  // namespace

TEST_F(SettingsTest, EverythingSurvivesARestart) {
  option::ShowFullPath = true;
  option::ExtendLinkAll2 = false;
  option::unread::CalcInteger = false;
  Settings.lineLength = 72;
  Settings.pause = " 5 ";
  Settings.treeViewFontColor = 0x112233;
  Settings.indents[kJava] = "\t";
  Settings.indents[kC] = "   ";
  Settings.captionPosition = 3;
  Lists.authors.SetCurrent("Ann");
  ToolPath("Perl") = "/opt/my perl";
  AddPrevKeyword("word");
  SaveSettings();
  LoadSettings();
  EXPECT_TRUE(option::ShowFullPath);
  EXPECT_FALSE(option::ExtendLinkAll2);
  EXPECT_TRUE(option::unread::CalcInteger);  // holds for one run
  EXPECT_EQ(Settings.lineLength, 72);
  EXPECT_EQ(Settings.pause, " 5 ");
  EXPECT_EQ(Settings.treeViewFontColor, 0x112233u);
  EXPECT_EQ(Stored("TreeViewFontColor"), std::to_string(0x332211));
  EXPECT_EQ(Stored("TreeViewBackGroundColor"), "-2147483643");
  EXPECT_EQ(Settings.indents[kJava], "\t");
  EXPECT_EQ(Settings.indents[kC], "   ");
  EXPECT_EQ(Settings.captionPosition, 3);
  EXPECT_EQ(Lists.authors.Current(), "Ann");
  EXPECT_EQ(ToolPath("Perl"), "/opt/my perl");
  EXPECT_EQ(Lists.prevKeywords.Current(), "word");
}

TEST_F(SettingsTest, StartMarksAndFixedOptions) {
  EXPECT_TRUE(Settings.firstTime && Settings.secondTime);
  SaveSettings();
  EXPECT_EQ(Stored("FirstTime") + Stored("SecondTime"), "01");
  Change("QZ.INI", "ShowStatus", "0");
  LoadSettings();
  EXPECT_TRUE(option::ShowStatus);
  SaveSettings();
  EXPECT_EQ(Stored("ShowStatus"), "1");
  EXPECT_EQ(Stored("SecondTime"), "0");
}

TEST_F(SettingsTest, ClosingWithoutSavingMovesOnlyTheDate) {
  SaveSettings();
  CloseSettings(false);
  const auto text = ReadFile(file);
  // Two writes can fall into one tick of the file system.
  std::filesystem::last_write_time(file, std::filesystem::last_write_time(file) - std::chrono::seconds(1));
  const auto time = FileTime(file);
  Settings.lineLength = 1;
  CloseSettings(false);
  EXPECT_EQ(ReadFile(file), text);
  EXPECT_GT(FileTime(file), time);
}

TEST_F(SettingsTest, TwoCopiesKeepEachOthersChanges) {
  SaveSettings();
  LoadSettings();
  // While this copy runs, another one saves.
  Change("QZ.INI", "LineLength", "60");
  Change("QZ.INI", "ShowFullPath", "1");
  Change("QZ.INI", "LineNumber", "9");
  Change("QZHIST.INI", "NumOfPrevFiles", "1");
  Change("QZHIST.INI", "PrevFile1", "/theirs");
  Settings.lineNumber = 5;
  Lists.prevFiles.Add({.key = "/ours"});
  for (int saves = 0; saves < 2; ++saves) {
    SaveSettings();
    EXPECT_EQ(Stored("LineLength") + Stored("ShowFullPath") + Stored("LineNumber"), "6015");
  }
  LoadSettings();
  ASSERT_EQ(Lists.prevFiles.entries.size(), 2u);
  EXPECT_EQ(Lists.prevFiles.entries[0].key + Lists.prevFiles.entries[1].key, "/ours/theirs");
}

TEST_F(SettingsTest, ADamagedFileCostsNoReadableSetting) {
  std::string text =
      "\xEF\xBB\xBF\xFF\xFE garbage\r\n[QZ\r\n[QZ]\r\nLineNumber=abc\r\nNumOfWidths=999999999\r\nWidths1=7\r\n";
  for (int i = 0; i < 20000; ++i) text += "Unknown" + std::to_string(i) + "=\x81\x00\x01\r\n";
  text +=
      "Top=999999\r\nHeight=-5\r\nIndentForC=2000000000\r\nDefaultCaptionPos=Nowhere\r\nLineLength=44\r\nShowFullPa";
  WriteFile(file, text);
  LoadSettings();
  EXPECT_EQ(Settings.lineLength, 44);
  EXPECT_EQ(Settings.lineNumber, 1);
  EXPECT_EQ(Lists.widths.Current(), "7");
  EXPECT_LE(Settings.windowBounds.top, 30000);
  EXPECT_GT(Settings.windowBounds.height, 0);
  EXPECT_LT(Settings.indents[kC].size(), 100u);
}

TEST_F(SettingsTest, FiltersAreKeptOnRequest) {
  Settings.lastFilters[1] = {true, "sort", "-r", "-r x"};
  option::SaveFilterSetting = true;
  SaveSettings();
  LoadSettings();
  EXPECT_TRUE(Settings.lastFilters[1].isTree);
  EXPECT_EQ(Stored("PrevFilter2ToTextArgToExecute"), "-r x");
}

TEST_F(SettingsTest, DefaultListsComeOnlyWhereNothingWasStored) {
  EXPECT_EQ(Lists.keywords.entries.size(), 1u);
  EXPECT_EQ(Lists.replaces.entries.size(), 14u);
  EXPECT_EQ(Lists.replaces.entries.front().second, "<b>&</b>");
  Change("QZHIST.INI", "NumOfKeywords", "0");
  Change("QZHIST.INI", "NumOfReplaces", "0");
  LoadSettings();
  SaveSettings();
  EXPECT_EQ(Lists.keywords.entries.size(), 0u);
  EXPECT_EQ(Lists.replaces.entries.size(), 14u);
}

TEST_F(SettingsTest, HiddenSitesComeAndGoWithTheirFile) {
  Lists.hiddenBookMarks.Add({.key = "http://h"});
  SaveSettings();
  LoadSettings();
  EXPECT_EQ(Lists.hiddenBookMarks.Current(), "http://h");
  Lists.hiddenBookMarks.entries.clear();
  SaveSettings();
  LoadSettings();
  EXPECT_TRUE(Lists.hiddenBookMarks.entries.empty());
}

TEST(DateFormats, PatternsRecogniseTheirFormat) {
  EXPECT_EQ(DatePattern(R"x(yyyy"/"m"/"d"("ddd")")x"), "[0-9]+[^0-9]+[0-9]+[^0-9]+[0-9]+[^0-9]+");
  EXPECT_EQ(DatePattern("yyyymmdd"), "[0-9]+");
  EXPECT_EQ(TimePattern("hhnn"), "[0-9]+");
  EXPECT_EQ(TimePattern("(hh:mm)"), R"(\([0-9]+:[0-9]+\))");
}
