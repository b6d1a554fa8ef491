#include <gtest/gtest.h>

#include "drive/line.h"

using Arguments = std::vector<std::string>;

TEST(ScenarioLine, IsTakenApartAndQuoted) {
  EXPECT_EQ(ParseLine("  a  b\\n \"c d\" \"\" \"\\n\\t\\\"\\\\x\\y\" "),
            (Arguments{"a", "b\\n", "c d", "", "\n\t\"\\x\\y"}));
  EXPECT_EQ(ParseLine("answer \"do type \\\"a b\\\"\" ok"), (Arguments{"answer", "do type \"a b\"", "ok"}));
  EXPECT_THROW(ParseLine("type \"a"), ScenarioError);
  const Arguments odd = {"", "a b", "\"", "\\", "\n\t", "日本", "C:\\x y"};
  EXPECT_EQ(ParseLine(QuoteArguments(odd)), odd);
}
