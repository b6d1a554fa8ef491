#include "base/text_steps.h"

#include <gtest/gtest.h>

#include <string>

TEST(TextChanges, MakeTheNewTextOfFewLines) {
  const struct {
    const char *before, *after;
    size_t places, written;
  } cases[] = {
      {"a\nb\nc", "a\nb\nc", 0, 0},
      {"", "a", 1, 1},
      {"abc", "", 1, 0},
      {"one x\ntwo\none y\n", "1 x\ntwo\n1 y\n", 2, 4},  // a word everywhere
      {"a\nb\nc", "a\nx\ny\nb\nc", 1, 4},                // new lines
      {"a\na\na\n", "a\na\n", 1, 0},
      {"日本\n語\n", "日木\n語\n", 1, 3},  // which share two of their three bytes
      {"本", "木本", 1, 3},
  };
  for (const auto& each : cases) {
    const auto changes = ChangesBetween(each.before, each.after);
    std::string text = each.before;
    size_t written = 0;
    for (size_t i = changes.size(); i-- > 0;) {
      text.replace(changes[i].start, changes[i].length, changes[i].text);
      written += changes[i].text.size();
    }
    EXPECT_EQ(text, each.after) << each.before;
    EXPECT_EQ(changes.size(), each.places) << each.before;
    EXPECT_EQ(written, each.written) << each.before << " to " << each.after;
  }
}
