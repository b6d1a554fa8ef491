#include <gtest/gtest.h>

#include "base/regex.h"
#include "base/text.h"

TEST(Regex, FindsTheLeftmostAndLongest) {
  const struct {
    const char *pattern, *text, *match;  // null: none
  } cases[] = {
      {"a|ab|abc", "xabcd", "abc"},
      {"(a|ab)(c|bcd)", "abcd", "abcd"},
      {"^b$", "a\nb\nc", "b"},
      {"a.b", "a\nb", nullptr},
      {"a[^x]b", "a\nb", "a\nb"},
      {".", "日本", "日"},
      {"[あ-ん]+", "漢字かな", "かな"},
      {"a\\.b", "a.b", "a.b"},
      {"a\\.b", "axb", nullptr},
      {"\\x3042\\t\\101", "あ\tA", "あ\tA"},
      {"\\d+", "dd 12３", "12"},
      {"\\D+", "12 Rooms", " Rooms"},
      {"\\w+", " Müller_2, x", "Müller_2"},
      {"\\w+", "、名前です。", "名前です"},
      {"\\W+", "Ärzte: 5 €", ": "},
      {"a\\s+b", "a b a \t　\nb", "a b"},
      {"\\s+b", "a \t　\nb", " \t　\nb"},
      {"\\S+", " s.\t", "s."},
      {"[\\d.,]+", "d 3,50 EUR", "3,50"},
      {"[\\w-.]+@", "<a-b.c@d>", "a-b.c@"},
      {"[^\\s\\d]+", "1 s2", "s"},
      {"[\\D]+", "1ab2", "ab"},
      {"\\bcar\\b", "cars car", "car"},
      {"\\Bs\\b", "s cars", "s"},
      {"[\\b]", "b\b", "\b"},
      {"a{2}", "aa a{2}", "a{2}"},  // braces have no meaning
      {"[]a]+", "]a]", "]a]"},
      {"[a\\]]+", "a]b", "a]"},
      {"[[:alpha:]]", "a]", "a]"},
      {"[\\x41-\\x43]+", "xABCD", "ABC"},
      {"a\\", "a\\b", "a\\"},
      {"(?i)a", "A", nullptr},
      {"[a", "a", nullptr},
      {"\\_\\:\\!", "_:!", "_:!"},
  };
  for (const auto& each : cases) {
    const std::string_view text = each.text;
    const RegexMatch match = Regex(each.pattern).Find(text);
    EXPECT_EQ(static_cast<bool>(match), each.match != nullptr) << each.pattern;
    if (match && each.match) {
      EXPECT_EQ(match.In(text), each.match) << each.pattern;
    }
  }
  EXPECT_TRUE(Regex("ÄBc", Case::Ignore).Matches("äbC"));
}

TEST(Regex, SearchesFromAPositionInItsSurroundings) {
  const Regex start("^a"), word("a*");
  EXPECT_EQ(start.Find("aa\na", 1).start, 3u);
  EXPECT_FALSE(start.Find("aa", 3));
  EXPECT_TRUE(word.MatchesWhole("aaa"));
  EXPECT_FALSE(word.MatchesWhole("aab"));
}

TEST(Regex, Replaces) {
  const struct {
    const char *pattern, *text, *replacement, *result;
    size_t count;
  } cases[] = {
      {"[0-9]+", "a1b22", "<&>", "a<1>b<22>", 2},
      {"b", "abc", "\\&&", "a&bc", 1},
      {"x*", "abc", "-", "-a-b-c-", 4},
      {"x*", "xaxx", "-", "-a-", 2},
      {"^", "a\nb", "> ", "> a\n> b", 2},
      {"$", "日", ".", "日.", 1},
      {"[", "a[", "x", "a[", 0},
      {"^a", "aaa", "", "aa", 1},
      {"(\\r\\n)+", "a\n\nb", "\\r\\n\\t&\\\\n\\", "a\n\t\n\n\\n\\b", 1},
  };
  for (const auto& each : cases) {
    size_t count = 99;
    EXPECT_EQ(Regex(each.pattern).ReplaceAll(each.text, each.replacement, &count), each.result) << each.pattern;
    EXPECT_EQ(count, each.count) << each.pattern;
  }
  EXPECT_EQ(Regex("a").ReplaceFirst("baa", "[&]"), "b[a]a");
}

TEST(Regex, EscapesATextToMatchItself) {
  const std::string text = "^$.[](){}|*+?\\b&日\n";
  EXPECT_TRUE(Regex(Regex::Escape(text)).MatchesWhole(text));
}
