#include "base/command_text.h"

#include <gtest/gtest.h>

using Words = std::vector<std::string>;

TEST(CommandText, IsReadAsItWasWritten) {
  EXPECT_EQ(SplitCommand(R"(cc  -o "a b" 'c d' e\f \"g\" "")"),
            (Words{"cc", "-o", "a b", "'c", "d'", "e\\f", "\"g\"", ""}));
  for (const std::string argument : {"", "a b", "say \"x\"", "C:\\new dir\\", "\\\\\"", "-rf /; echo $(x)\n"}) {
    EXPECT_EQ(SplitCommand("p " + QuotedArgument(argument) + " q"), (Words{"p", argument, "q"}));
    EXPECT_EQ(SplitCommand("\"" + EscapeInQuotes(argument) + "\""), Words{argument});
    EXPECT_EQ(SplitCommand(QuoteWhenNeeded(argument)), Words{argument});
  }
  EXPECT_EQ(QuoteWhenNeeded("plain.c"), "plain.c");
  EXPECT_EQ(JoinCommand("a ", "  b "), "a b");
  EXPECT_EQ(JoinCommand("a", ""), "a");
}
