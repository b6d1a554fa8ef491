#include "outline/node_walk.h"

#include <gtest/gtest.h>

#include "outline/flow_target.h"
#include "outline/navigation.h"
#include "outline_fixture.h"

TEST(NodeWalk, StepsOverCommentsAndDeclarations) {
  const TestOutline tree(kC,
                         "a ()\n_comment ()\nb (in) // int\n_ ()\nc ()\n\tm ()\n\t\t#ifdef X ()\n\t\t\tx ()\n"
                         "T () +\n\tr () + // record\n\t\tf ()\n");
  int skipped = 0;
  EXPECT_EQ(GetNextCodeSibling(tree("a"), &skipped), tree("b"));
  EXPECT_EQ(skipped, 1);
  EXPECT_EQ(GetPrevCodeSibling(tree("c")), tree("b"));
  EXPECT_EQ(GetPrevCodeSibling(tree("a")), nullptr);
  EXPECT_EQ(SkipToStatementSibling(tree("_comment")), tree("c"));
  EXPECT_EQ(SkipUpBranchNodes(tree("#ifdef X")), tree("m"));
  EXPECT_EQ(GetEnclosingDeclNode(tree("b")), tree.Root());
  EXPECT_EQ(GetEnclosingClassNode(tree("f")), tree("T"));
  EXPECT_EQ(GetFirstSignificantChild(tree.Root()), tree("a"));
  EXPECT_EQ(GetNextCodeSibling(nullptr), nullptr);
}

TEST(NodeWalk, TestsChildren) {
  const std::string_view text =
      "f ()\n\ta (in) &\n\tb (in) *\ng ()\n\ta (in) &\n\tT (in) =\nh ()\n\tb (in)\n\ta (in) &\ni ()\n";
  {
    const TestOutline tree(kC, text);
    const std::pair<const char*, bool> cases[] = {{"f", false}, {"g", true}, {"h", false}, {"i", true}};
    for (const auto& [name, only] : cases) EXPECT_EQ(HasOnlyArgumentChildren(tree(name)), only) << name;
  }
  const TestOutline tree(kCPP, text);
  EXPECT_TRUE(HasOnlyArgumentChildren(tree("f")));  // "*" takes the doubt back
  EXPECT_FALSE(HasOnlyArgumentChildren(tree("h")));
}

TEST(Navigation, FindsNodesAtTheSamePlace) {
  const TestOutline tree(kText, "a ()\n\ta1 ()\n\ta2 ()\n\t\ta21 ()\nb ()\nc ()\n\tc1 ()\n\tc2 ()\n\tc3 ()\n");
  EXPECT_EQ(GetNextNodeAtSameLevel(tree("a2")), tree("c1"));
  EXPECT_EQ(GetPrevNodeAtSameLevel(tree("c1")), tree("a2"));
  EXPECT_EQ(GetNextNodeAtSameDepth(tree("c3")), nullptr);
  EXPECT_EQ(GetSameIndexNodeInNextGroup(tree("a2")), tree("c2"));
  EXPECT_EQ(GetSameIndexNodeInPrevGroup(tree("c2")), tree("a2"));
  EXPECT_EQ(GetSameIndexNodeInPrevGroup(tree("c3")), nullptr);
  EXPECT_EQ(FindNextNodeAtSamePosition(tree("a2")), tree("c2"));
  EXPECT_EQ(FindNextNodeAtSamePosition(tree("a2"), tree("c1")), nullptr);
}

TEST(Navigation, CountsItems) {
  const TestOutline tree(kText, "_bug ()\nx ()\n_bug ()\n_bug ()\nl ()\n\ta () +\n\tb () +\n\tc () -\n\td () + !\n");
  EXPECT_EQ(GetSiblingItemNumber(tree("_bug", 3)), 2);
  EXPECT_EQ(GetSiblingItemNumber(tree("l")), 1);
  EXPECT_EQ(GetCheckedPercentage(tree("l")), 66);
  EXPECT_EQ(GetCheckedPercentage(tree("x")), std::nullopt);
}

TEST(Navigation, FindsTheNodeOfASourceLine) {
  const TestOutline tree(kC, "_comment () // x.pat\nf ()\n\tif a ()\n\t\tb ()\n\tc ()\n");
  const std::tuple<const char*, int, int> lines[] = {{"f", 3, 12}, {"if a", 4, 9}, {"b", 5, 5}, {"c", 10, -1}};
  for (const auto& [name, first, last] : lines) {
    tree(name)->rec.srcFirstLine = first;
    tree(name)->rec.srcLastLine = last;
  }
  const std::pair<int, const char*> cases[] = {{5, "b"}, {7, "if a"}, {10, "c"}, {11, "f"}};
  for (const auto& [line, name] : cases) EXPECT_EQ(FindNodeForSourceLine(line, tree.Root()), tree(name)) << line;
  EXPECT_EQ(FindNodeForSourceLine(1, tree.Root()), tree.Root());
}

TEST(Navigation, TellsDeclarationsFromDefinitions) {
  const TestOutline tree(kCPP, "A () +\n\tn (out) /\n\tf () !\n\t\tx ()\n\tg () !\n\t\ty ()\nmain ()\n\tz ()\n");
  const std::tuple<const char*, int, int> lines[] = {{"A", 2, 8},  {"n", 3, 12},  {"f", 4, 16},    {"x", 15, 15},
                                                     {"g", 7, 20}, {"y", 19, 19}, {"main", 9, 11}, {"z", 10, 10}};
  for (const auto& [name, first, last] : lines) {
    tree(name)->rec.srcFirstLine = first;
    tree(name)->rec.srcLastLine = last;
  }
  const std::pair<int, const char*> cases[] = {{3, "n"},  {4, "f"},  {6, "f"},  {7, "g"},  {11, "main"}, {12, "n"},
                                               {13, "f"}, {14, "f"}, {16, "f"}, {17, "g"}, {18, "g"},    {20, "g"}};
  for (const auto& [line, name] : cases) EXPECT_EQ(FindNodeForSourceLine(line, tree.Root()), tree(name)) << line;
  EXPECT_EQ(FirstLineOfDefinition(tree("g")), 18);
  EXPECT_EQ(FirstLineOfDefinition(tree("n")), 12);
}

TEST(FlowTarget, GroupsWhatIsOneStatement) {
  const TestOutline tree(
      kC, "main ()\n\t_comment ()\n\tif a ()\n\t\tx ()\n\telse ()\n\t\ty ()\n\ti (in) // int\n\tf () !\n\tg ()\n");
  struct Case {
    const char *node, *first, *last;
  };
  const Case cases[] = {{"_comment", "_comment", "_comment"},
                        {"if a", "if a", "else"},
                        {"else", "if a", "else"},
                        {"i", "i", "g"},
                        {"g", "i", "g"}};
  for (const Case& each : cases) {
    EXPECT_EQ(GetStatementFirstNode(tree(each.node)), tree(each.first)) << each.node;
    EXPECT_EQ(GetStatementLastNode(tree(each.node)), tree(each.last)) << each.node;
  }
  EXPECT_EQ(GetExpressionLastNode(tree("if a")), tree("if a"));
  MainDocument().language = kText;
  EXPECT_EQ(GetStatementLastNode(tree("if a")), tree("if a"));
}
