#include "text/print_text.h"

#include <gtest/gtest.h>

#include "base/text.h"

namespace {

std::string Shown(std::string_view text, const PrintSettings& settings) {
  const PrintArea area{.linesPerColumn = 2, .columnWidth = 10, .textWidth = [](std::string_view each) {
                         return static_cast<int>(TextWidth(each));
                       }};
  std::string shown;
  for (const PrintedPage& page : MakePages(text, settings, area)) {
    for (const auto& column : page.columns) {
      for (const PrintedLine& line : column) shown += line.number + ":" + line.text + "/";
      shown += "|";
    }
    shown += "\n";
  }
  return shown;
}

}  // namespace

TEST(PrintedText, FillsColumnsAndPages) {
  EXPECT_EQ(Shown("a\n\nb", {}), ":a/:/|\n:b/|\n");
  EXPECT_EQ(Shown("123456789012\nあいうえおか", {.columns = 2}), ":1234567890/:12/|:あいうえお/:か/|\n");
  EXPECT_EQ(Shown("one two three", {}), ":one two /:three/|\n");
  EXPECT_EQ(Shown("one two Zoë’s", {}), ":one two /:Zoë’s/|\n");
  EXPECT_EQ(Shown("an éléphant", {}), ":an /:éléphant/|\n");
  EXPECT_EQ(Shown("これはéclairs", {}), ":これは/:éclairs/|\n");
  EXPECT_EQ(Shown("  1234567890123", {}), ":  12345678/:90123/|\n");
  EXPECT_EQ(Shown("あいうえお。か", {}), ":あいうえ/:お。か/|\n");
  EXPECT_EQ(Shown("aああああああ", {}), ":aああああ/:ああ/|\n");
  EXPECT_EQ(Shown("a\nb\nc\nd\ne", {.columns = 2}), ":a/:b/|:c/:d/|\n:e/|\n");
  EXPECT_EQ(Shown("", {}), "");
  // Chords go on above the words that they belong to.
  EXPECT_EQ(Shown("G      C  D\nThe wind and rain", {}), ":G      C /:The wind /|\n: D/:and rain/|\n");
  EXPECT_EQ(Shown("C       G    D\n春の川は流れて", {}), ":C       G /:春の川は流/|\n:   D/:れて/|\n");
  EXPECT_EQ(Shown("C        Am7\n春の川は流れて", {}), ":C       /:春の川は/|\n: Am7/:流れて/|\n");
}

// With real letters that takes long.
TEST(PrintedText, MeasuresOfALongLineOnlyWhatMayFit) {
  for (const char* piece : {"x", "word "}) {
    const std::string text = Repeat(piece, 20'000);
    size_t measured = 0;
    const PrintArea area{.linesPerColumn = 50, .columnWidth = 80, .textWidth = [&](std::string_view each) {
                           measured += each.size();
                           return static_cast<int>(TextWidth(each));
                         }};
    MakePages(text, {}, area);
    EXPECT_LT(measured, 20 * text.size());
  }
}

TEST(PrintedText, HasTheLinesAndPagesThatWereAskedFor) {
  EXPECT_EQ(Shown("a\n1234567890\nc", {.lineNumbers = true, .firstLineNumber = 9}), " 9:a/10:123456/|\n:7890/11:c/|\n");
  EXPECT_EQ(Shown("a\nb\nc\nd", {.limitsLines = true, .startLine = 2, .lastLine = 3}), ":b/:c/|\n");
  EXPECT_EQ(Shown("a\nb\nc\nd\ne", {.limitsPages = true, .startPage = 2, .lastPage = 2}), ":c/:d/|\n");
  EXPECT_EQ(Shown("a\nb\nc\nd\ne", {.sides = PrintSides::Odd}), ":a/:b/|\n:e/|\n");
  EXPECT_EQ(Shown("a\nb\nc", {.sides = PrintSides::Even}), ":c/|\n");
  EXPECT_EQ(Shown("a\nb\nc", {.sides = PrintSides(-1)}), ":a/:b/|\n:c/|\n");  // as a settings file may say
}
