#include "outline/title.h"

#include <gtest/gtest.h>

#include "base/text.h"

TEST(Title, Grammar) {
  struct Case {
    std::string_view title, name;
    TNodeKind kind;
    uint32_t signs;
    std::string_view stored;
  };
  const Case cases[] = {
      {"main ()", "main", nkFunc, 0, "main ()"},
      {"main", "main", nkFunc, 0, "main ()"},
      {"", "", nkFunc, 0, ""},
      {" *", "", nkFunc, nsSync, " () *"},
      {"f() *", "f()", nkFunc, nsSync, "f() () *"},
      {"n (in) $ &", "n", nkIn, nsPublic | nsArgument, "n (in) $ &"},
      {"n (out) ` ` #", "n", nkOut, nsPrivate | nsProtected, "n (out) ` ` #"},
      {"n (inout) ~ ! ? | = / %", "n", nkInOut,
       nsThrows | nsTrans | nsNative | nsInterface | nsTemplate | nsStatic | nsFinal, "n (inout) ~ ! ? | = / %"},
      {"C () + ^", "C", nkClass, nsConst, "C () + ^"},
      {"v () -", "v", nkVirtual, 0, "v () -"},
      {"a ** ", "a **", nkFunc, 0, "a ** ()"},
      {"a <", "a <", nkFunc, 0, "a < ()"},
      {"  deep ()", "  deep", nkFunc, 0, "  deep ()"},
      {"f () // int a %% x", "f", nkFunc, 0, "f ()"},
      {"%% ()", "%%", nkFunc, 0, "%% ()"},
      {"\ta\nb ()", " a b", nkFunc, 0, " a b ()"},
  };
  for (const Case& each : cases) {
    const ParsedTitle parsed = ParseTitle(each.title);
    EXPECT_EQ(parsed.rec.name, each.name) << each.title;
    EXPECT_EQ(parsed.rec.kind, each.kind) << each.title;
    EXPECT_EQ(parsed.rec.signs, each.signs) << each.title;
    EXPECT_EQ(parsed.title, each.stored) << each.title;
    EXPECT_EQ(parsed.rec.keywordCode, each.kind == nkFunc ? kNotClassified : kNoKeyword) << each.title;
  }
}

TEST(Title, EarliestSeparatorQualifiesTheName) {
  struct Case {
    std::string_view name, qualifier, member;
  };
  const Case cases[] = {{"a.b->c", "a", "b->c"}, {"x::y.z", "x", "y.z"}, {"p->q", "p", "q"}, {"plain", "plain", ""}};
  for (const Case& each : cases) {
    const TNodeRec rec = ParseTitle(each.name).rec;
    EXPECT_EQ(rec.Unqualified(), each.member.empty());
    EXPECT_EQ(rec.Qualifier(), each.qualifier);
    EXPECT_EQ(rec.Member(), each.member);
  }
}

TEST(Title, LongNamesStayWhole) {
  const std::string name = Repeat("日", 30000) + "::x";
  const ParsedTitle parsed = ParseTitle(name + " (in)");
  EXPECT_EQ(parsed.title, name + " (in)");
  EXPECT_EQ(parsed.rec.name, name);
  EXPECT_EQ(parsed.rec.Member(), "x");
}

TEST(Title, SetNodeTitleKeepsWhatTheTitleDoesNotSay) {
  Tree tree;
  Node* node = tree.Insert(Place::LastChild, tree.Root(), "");
  node->rec.srcFirstLine = 7;
  node->rec.memoCaret = 3;
  SetNodeTitle(node, "f %% x // y");
  EXPECT_EQ(node->title, "f ()");
  EXPECT_EQ(node->text, " %% x // y");
  SetNodeTitle(node, "g (in) // z");
  EXPECT_EQ(node->text, " %% x // y");
  EXPECT_EQ(node->rec.srcFirstLine, 7);
  EXPECT_EQ(node->rec.memoCaret, 3u);
}

TEST(Title, Composed) {
  EXPECT_EQ(FlagsToSigns(nsArgument | nsSync), " * &");
  EXPECT_EQ(FlagsToSigns(nsArgument | nsSync, false), " *");
  EXPECT_EQ(ComposeTitle(ParseTitle("C () + & *").rec), "C () + * &");
}
