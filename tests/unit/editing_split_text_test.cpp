// How texts divide into the nodes that they become.
#include <gtest/gtest.h>

#include "base/text.h"
#include "editing/convert/separate_text.h"
#include "editing/convert/split_text.h"

namespace {

std::string Shown(const std::vector<Paragraph>& paragraphs) {
  std::string shown;
  for (const Paragraph& each : paragraphs) {
    shown += std::to_string(each.firstLine) + "-" + std::to_string(each.lastLine) + "{" + each.text + "}";
  }
  return ReplaceAll(shown, "\n", "/");
}

TEST(SplitText, EndsParagraphsAtBlankLines) {
  struct {
    std::string_view text;
    bool keepsIndented;
    std::string_view expected;
  } const cases[] = {
      {"a/b//c/d//e/f/", false, "1-2{a/b//}4-5{c/d//}7-8{e/f/}"},
      {"a/b//c/d//e", false, "1-2{a/b//}4-7{c/d//e}"},  // the break before the last line is not looked at
      {"a//b//", false, "1-1{a//}3-4{b//}"},
      {"a///b/c/", false, "1-1{a//}3-2{/}4-5{b/c/}"},
      {"a/ \t/b/c/", false, "1-1{a/ \t/}3-4{b/c/}"},
      {"a", false, ""},
      {"", false, ""},
      {"a/", false, "1-1{a/}"},
      {"/", false, "1-1{/}"},
      {"a//  b//c/d/", true, "1-1{a//}3-6{  b//c/d/}"},
      {"a/  b//  c/d//e/f/", true, "1-5{a/  b//  c/d//}7-8{e/f/}"},
      {"//a//b/c/", true, "1-3{//a//}5-6{b/c/}"},
  };
  for (const auto& each : cases) {
    EXPECT_EQ(Shown(SplitAtBlankLines(ReplaceAll(each.text, "/", "\n"), each.keepsIndented)), each.expected)
        << each.text;
  }
}

TEST(SplitText, EndsBlocksBeforeUnindentedLines) {
  const auto split = [](std::string_view text) {
    return ReplaceAll(Join(SplitBeforeUnindented(ReplaceAll(text, "/", "\n")), "|"), "\n", "/");
  };
  EXPECT_EQ(split("a//  b//c//\td///d/e"), "a//  b//|c//\td///d/e");
  EXPECT_EQ(split("a//b//"), "a//|b//");
  EXPECT_EQ(split(""), "");
}

TEST(SplitText, BeginsSectionsAtHeaderCharacters) {
  std::string shown;
  for (const MarkedSection& each : SplitAtHeaderChars("\nbefore\n\n■ one ■\nx\n  -[two\n\n■", "■[-")) {
    shown += each.mark + "{" + each.text + "}";
  }
  EXPECT_EQ(shown, "{before}■{■ one ■\nx}-{-[two}■{■}");
}

TEST(SplitText, LosesTheIndentationThatAllLinesShare) {
  EXPECT_EQ(WithoutCommonIndent("    a\n\n\tb\n      c"), "a\n\n    b\n  c");
  EXPECT_EQ(WithoutCommonIndent("　a\n   b"), "a\n b");
  EXPECT_EQ(WithoutCommonIndent("a\n  b\n"), "a\n  b\n");
}

TEST(SeparatedText, TakesItsTitleFromSelectionOrFirstLine) {
  struct {
    std::string_view text;  // with "[" and "]" around the selection, or one "|" for the caret
    TitleUse use;
    std::string_view expected;
  } const cases[] = {
      {"a/b/|/c/d", TitleUse::None, "a/b,_text,c/d"},
      {"a/-----/[ /]　 c", TitleUse::None, "a,_text,c"},
      {"a/[b  c/d] e", TitleUse::Kept, "a,b c d,b  c/d e"},
      {"a/[b  c/d] e", TitleUse::Taken, "a,b c d,e"},
      {"a/|/　b　/c", TitleUse::Kept, "a,b,b　/c"},
      {"a/|b/c", TitleUse::Taken, "a,b,c"},
      {"a/|b", TitleUse::Taken, "a,b,"},
      {"[a] b", TitleUse::Taken, ",a,b!"},
      {"  G/one//  |  C/two", TitleUse::None, "  G/one,_text,    C/two"},  // chords above their words
      {"one|  and/two", TitleUse::None, "one,_text,and/two"},
  };
  for (const auto& each : cases) {
    std::string text = ReplaceAll(each.text, "/", "\n");
    size_t start = text.find_first_of("[|"), length = 0;
    text.erase(start, 1);
    if (const size_t end = text.find(']'); end != std::string::npos) {
      length = end - start;
      text.erase(end, 1);
    }
    const SeparatedText parts = SeparateAt(text, start, length, each.use);
    const std::string shown = parts.before + "," + parts.title + "," + parts.rest + (parts.fromStart ? "!" : "");
    EXPECT_EQ(ReplaceAll(shown, "\n", "/"), each.expected) << each.text;
  }
}

}  // namespace
