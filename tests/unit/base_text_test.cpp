#include <gtest/gtest.h>

#include "base/dates.h"
#include "base/paths.h"
#include "base/text.h"

TEST(Text, KnowsItsCharactersAndWidths) {
  const std::string text = "a日ｶ𠮷";
  EXPECT_EQ(CountChars(text), 4u);
  EXPECT_EQ(TextWidth(text), 6u);
  EXPECT_EQ(CharToByte(text, 2), 4u);
  EXPECT_EQ(CharToByte(text, 9), text.size());
  EXPECT_EQ(CharAt(text, 7), U'𠮷');
  EXPECT_EQ(PreviousChar(text, text.size()), 7u);
  EXPECT_EQ(CutToWidth(text, 2), "a");
  EXPECT_EQ(CutToWidth(text, 3), "a日");
  EXPECT_EQ(PadToWidth("日", 4), "日  ");
  EXPECT_EQ(PadToWidth("Größe „5 €“", 13), "Größe „5 €“ ");  // the last quotation mark is a Japanese one, too
  std::string copy;
  for (size_t i = 0; i < text.size(); i += CharLength(text, i)) AppendChar(copy, CharAt(text, i));
  EXPECT_EQ(copy, text);
  EXPECT_EQ(WithoutControls("é日\x1b[2J\n\x7f\xC2\x9B"
                            "1m\x9B\u202Etxt.exe"),
            "é日 [2J   1m  txt.exe");
}

TEST(Text, RefusesWhatIsNotUtf8) {
  for (const char* good : {"", "a", "é", "日", "𠮷", "\xF4\x8F\xBF\xBF"}) EXPECT_TRUE(IsValidUtf8(good));
  for (const char* bad : {"\x80", "\xC3", "\xC0\x80", "\xE0\x80\x80", "\xED\xA0\x80", "\xF4\x90\x80\x80",
                          "\xF8\x88\x80\x80\x80", "a\xE6\x97", "\xC3\xA9\xA9"}) {
    EXPECT_FALSE(IsValidUtf8(bad)) << bad;
  }
}

TEST(Text, IsSearchedAndSplit) {
  EXPECT_EQ(FindNoCase("xAbC", "aBc"), 1u);
  EXPECT_EQ(FindNoCase("日A", "a", 3), 3u);
  EXPECT_EQ(FindNoCase("abc", "d"), std::string_view::npos);
  EXPECT_EQ(FindNoCase("abc", "", 3), 3u);
  EXPECT_EQ(Split("a,,b,", ","), (std::vector<std::string>{"a", "", "b", ""}));
  EXPECT_EQ(Lines("a\n\nb\n"), (std::vector<std::string>{"a", "", "b"}));
  EXPECT_TRUE(Lines("").empty());
  EXPECT_EQ(Join({"", "a", "a"}, "-"), "-a-a");
  EXPECT_EQ(ReplaceAll("aaa", "aa", "b"), "ba");
  EXPECT_EQ(Trim(" \t\x01 a b\r\n"), "a b");
  EXPECT_EQ(ToNumber("+12"), 12);
  for (const char* bad : {"", "+", "-", "12a", " 1", "+-1", "2147483648"})
    EXPECT_EQ(ToNumber(bad), std::nullopt) << bad;
}

TEST(Paths, AreTakenApartAndPutTogether) {
  const struct {
    const char *path, *folder, *name, *extension;
  } cases[] = {
      {"/a/b.c/d.txt", "/a/b.c", "d.txt", ".txt"},
      {"C:\\x\\y", "C:\\x", "y", ""},
      {"/a", "/", "a", ""},
      {"a.b.c", "", "a.b.c", ".c"},
      {"plan 1.1", "", "plan 1.1", ""},
      {"Dr. Who", "", "Dr. Who", ""},
      {"plan 1.1.pat", "", "plan 1.1.pat", ".pat"},
      {"/a.b/", "/a.b", "", ""},
      {"", "", "", ""},
  };
  for (const auto& each : cases) {
    EXPECT_EQ(FolderOf(each.path), each.folder);
    EXPECT_EQ(FileNameOf(each.path), each.name);
    EXPECT_EQ(ExtensionOf(each.path), each.extension);
  }
  EXPECT_EQ(CombinePath("/a/b", "..\\./c.pat"), "/a/c.pat");
  EXPECT_EQ(CombinePath("/a/", "c"), "/a/c");
  EXPECT_EQ(CombinePath("/a/b", "../.."), "/");
  EXPECT_EQ(CombinePath("/a/b", ".."), "/a");
  EXPECT_EQ(CombinePath("/", "c"), "/c");
  EXPECT_EQ(CombinePath("/a", "/c"), "/c");
  EXPECT_EQ(CombinePath("../../a", "../../b"), "../../../b");
  const struct {
    const char *path, *extension, *changed;
  } changes[] = {
      {"/a.b/c", ".x", "/a.b/c.x"},           {"guess.pat", ".c", "guess.c"},
      {"St.Gallen", ".pat", "St.Gallen.pat"}, {"St.Gallen.pat", ".txt", "St.Gallen.txt"},
      {"my.app", ".html", "my.app.html"},     {".garten", ".pat", ".garten.pat"},
      {"main.c.pat", ".c", "main.c"},         {"main.c.pat", ".h", "main.c.h"},
  };
  for (const auto& each : changes) EXPECT_EQ(ChangeExtension(each.path, each.extension), each.changed);
  EXPECT_EQ(BaseNameOf("/a/b.c.d"), "b.c");
}

TEST(Dates, AreWrittenAndReadByAFormat) {
  const DateTime time{2026, 3, 7, 9, 5, 3};
  const struct {
    const char *format, *text;
  } cases[] = {
      {"yyyy/mm/dd hh:nn:ss", "2026/03/07 09:05:03"},
      {"yy-m-d h:n:s", "26-3-7 9:5:3"},
      {"hh:mm", "09:05"},
      {"yyyy\"yd\"m", "2026yd3"},
      {"yyyy年m月d日", "2026年3月7日"},
      {"hhnnss", "090503"},
      {"dddd, d mmmm yyyy, mmm ddd", "Saturday, 7 March 2026, Mar Sat"},
      {"h:nn am/pm", "9:05 am"},
  };
  for (const auto& each : cases) EXPECT_EQ(FormatDate(time, each.format), each.text);
  EXPECT_EQ(ParseDate("7.3.26", "d/m/yy"), (DateTime{2026, 3, 7}));
  EXPECT_EQ(ParseDate("1950年12月31日"), (DateTime{1950, 12, 31}));
  EXPECT_EQ(ParseDate("49/1/1"), (DateTime{2049, 1, 1}));
  for (const char* bad : {"", "2026/2/29", "2026/13/1", "2026/3", "x"}) EXPECT_EQ(ParseDate(bad), std::nullopt) << bad;
  EXPECT_EQ(DayOfWeek(time), 6);
  EXPECT_EQ(FromDayNumber(DayNumber({2024, 2, 28}) + 2), (DateTime{2024, 3, 1}));
}
