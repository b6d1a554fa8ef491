#include <gtest/gtest.h>

#include "base/encoding.h"
#include "platform/files.h"
#include "platform/ini_file.h"

namespace {

struct IniFiles : testing::Test {
  std::string path = TemporaryFile("settings", ".ini");
  std::string Stored() const { return TextFromFile(ReadFile(path).value_or("(no file)")); }
};

}  // namespace

TEST_F(IniFiles, ReadEveryFormOfAValue) {
  WriteFile(
      path,
      "Early=1\r\n[Other]\r\nTop=9\r\n[qz]\r\n; Top=8\r\nTop = 12 \r\nTOP=13\r\nHex=$1F\r\nHex2=0x10\r\n"
      "Low=-2147483643\r\nWord=abc\r\nFlag=2\r\nQuoted= \" a b \" \r\nEmpty=\r\nno value\r\n[Next]\r\nLate=1\r\n");
  const IniFile ini(path);
  EXPECT_EQ(ini.ReadNumber("top", 0), 12);
  EXPECT_EQ(ini.ReadNumber("Hex", 0), 31);
  EXPECT_EQ(ini.ReadNumber("Hex2", 0), 16);
  EXPECT_EQ(ini.ReadNumber("Low", 0), -2147483643);
  EXPECT_EQ(ini.ReadNumber("Word", 7), 7);
  EXPECT_TRUE(ini.ReadFlag("Flag", false));
  EXPECT_TRUE(ini.ReadFlag("Word", true));
  EXPECT_EQ(ini.ReadText("Quoted"), " a b ");
  EXPECT_EQ(ini.Read("Empty"), "");
  EXPECT_EQ(ini.Read("Late"), std::nullopt);
  EXPECT_EQ(ini.ReadText("Missing", "default"), "default");
}

TEST_F(IniFiles, KeepWhatTheyDoNotKnowAndWhatAnotherCopyWrote) {
  WriteFile(path, "; mine\r\n[QZ]\r\nTop=1\r\nUnknown=x\r\nWidth=5\r\n\r\n[Other]\r\nTop=9\r\n");
  IniFile first(path), second(path);
  first.Write("Top", 2);
  first.Write("List1", "日本");
  EXPECT_EQ(first.Save(), "");
  second.Write("Top", 1);  // as it was read: no change
  second.Write("width", 6);
  second.Write("Two", "lines\nof=text");
  EXPECT_EQ(second.Save(), "");
  EXPECT_EQ(Stored(), "; mine\n[QZ]\nTop=2\nUnknown=x\nwidth=6\nList1=日本\nTwo=lines of=text\n\n[Other]\nTop=9\n");
  EXPECT_EQ(second.ReadNumber("Top", 0), 2);
}

TEST_F(IniFiles, AreDatedByEverySave) {
  IniFile ini(path);
  ini.Write("Dummy", true);
  ASSERT_EQ(ini.Save(), "");
  EXPECT_EQ(Stored(), "[QZ]\nDummy=1\n");
  const auto before = FileTime(path);
  while (FileTime(path) == before) ASSERT_EQ(ini.Save(), "");
}

TEST_F(IniFiles, GiveWhatCanBeReadOfADamagedFile) {
  WriteFile(path, std::string("\xEF\xBB\xBF[QZ]\r\nName=漢字\r\nBroken=\xE6\xBC\r\nZero=") + std::string(50, '\0') +
                      "\r\nAfter=ｶﾅ\r\n[QZ\r\n=5\r\nLast=3");
  IniFile ini(path);
  EXPECT_EQ(ini.ReadText("Name"), "漢字");
  EXPECT_EQ(ini.ReadText("After"), "ｶﾅ");
  EXPECT_EQ(ini.ReadNumber("Last", 0), 3);
  ini.Write("New", "€");
  EXPECT_EQ(ini.Save(), "");
  EXPECT_EQ(IniFile(path).ReadText("New"), "€");
  EXPECT_EQ(IniFile(path).ReadText("Name"), "漢字");

  WriteFile(path, std::string("\xFF\xFE[\0Q\0Z\0]\0\r\0\n\0A\0=\0\x71\xFF", 20));  // as some editors save it
  EXPECT_EQ(IniFile(path).ReadText("A"), "ｱ");
}
