#include "outline/node_setters.h"

#include <gtest/gtest.h>

#include "outline/document.h"
#include "outline/title.h"
#include "settings/option.h"

class NodeSetters : public testing::Test {
 protected:
  NodeSetters() {
    option::ShowNodeKindNone = true;
    node = tree.Insert(Place::LastChild, tree.Root(), "");
    SetNodeTitle(node, "f () *");
    MainDocument().SetModified(false);
  }
  ~NodeSetters() override {
    MainDocument().tree.Clear();
    option::ShowNodeKindNone = false;
  }
  Tree& tree = MainDocument().tree;
  Node* node;
};

TEST_F(NodeSetters, EachChangesItsPieceAndKeepsTheOthers) {
  struct Case {
    std::string_view text;
    void (*set)(Node*, std::string_view);
    std::string_view value, title, newText;
  };
  const Case cases[] = {
      {"", SetNodeText, "a %% b CRLF  CRLF ", "f () *", "a %% b"},
      {"old", SetNodeText, " CRLF ", "f () *", ""},
      {"", SetNodeBody, "b", "f () *", "%% b"},
      {"int x", SetNodeBody, "", "f () *", "int x %% "},
      {"int x %% b", SetNodeHead, "", "f () *", " %% b"},
      {"int x", SetNodeHead, "", "f () *", ""},
      {"int %% b", SetNodeName, "g", "g () *", "int %% b"},
      {"int %% b", SetNodeSigns, " # %", "f () # %", "int %% b"},
      {"int %% b", SetNodeSigns, "", "f ()", "int %% b"},
      {"int %% b", SetNodeBodyWithPreview, "c\nd", "f () *", "int %% c CRLF d"},
      {"int %% b", SetNodeBodyWithPreview, "", "f () *", "int"},
  };
  for (const Case& each : cases) {
    SetNodeTitle(node, "f () *");
    node->text = each.text;
    MainDocument().SetModified(false);
    each.set(node, each.value);
    EXPECT_EQ(node->title, each.title) << each.text << " <- " << each.value;
    EXPECT_EQ(node->text, each.newText) << each.text << " <- " << each.value;
    EXPECT_TRUE(MainDocument().Modified()) << each.text << " <- " << each.value;
    EXPECT_EQ(ParseTitle(node->title).rec.signs, node->rec.signs);
  }
}

TEST_F(NodeSetters, ASignFollowsATitleThatEndsWithABlank) {
  SetNodeTitle(node, "Shape () + ");
  AddNodeSign(node, 4);
  EXPECT_EQ(node->title, "Shape () + /");
  EXPECT_EQ(node->rec.kind, nkClass);
}

TEST_F(NodeSetters, MarkTheirOwnDocument) {
  WorkDocument().SetModified(false);
  Node* other = WorkDocument().tree.Insert(Place::LastChild, WorkDocument().tree.Root(), "x ()");
  SetNodeBodyWithPreview(other, "b");
  EXPECT_EQ(other->text, " %% b");
  EXPECT_TRUE(WorkDocument().Modified() && !MainDocument().Modified());
  WorkDocument().tree.Clear();
}

TEST_F(NodeSetters, ImageSize) {
  node->text = "a.png";
  SetImageSizeAttributes(node, 30, 20);
  EXPECT_EQ(node->text, "a.png %% width=\"30\" height=\"20\"");
  SetImageSizeAttributes(node, 6, 5);
  EXPECT_EQ(node->text, "a.png %% width=\"6\" height=\"5\"");
}

TEST_F(NodeSetters, UnderscoreTitleTakesTheFirstLine) {
  struct Case {
    std::string title, text;
    bool expands;
    std::string_view newTitle, newText;
  };
  const Case cases[] = {
      {"x_", "a", false, "x_", "a"},           {"x", "a", false, "x", "a"},
      {"a _ _", "b", false, "a _ _", "b"},     {"_", "Title CRLF  CRLF Rest", true, "Title", "Rest"},
      {"Note _", "all", true, "Note all", ""},
  };
  for (Case each : cases) {
    EXPECT_EQ(ExpandUnderscoreTitle(each.title, each.text), each.expands);
    EXPECT_EQ(each.title, each.newTitle);
    EXPECT_EQ(each.text, each.newText);
  }
}

TEST_F(NodeSetters, DatesInHeads) {
  node->text = "08/04/01 # 3";
  ASSERT_TRUE(ParseNodeDate(node, false));
  EXPECT_EQ(ParseNodeDate(node, false)->date, (DateTime{2008, 4, 1}));
  EXPECT_FALSE(ParseNodeDate(node, true));
  node->text = "Release # 2026/3/7";
  EXPECT_EQ(ParseNodeDate(node, true)->date, (DateTime{2026, 3, 7}));
  node->text = "";
  EXPECT_FALSE(ParseNodeDate(node, false));
}

TEST_F(NodeSetters, MergeParagraphs) {
  const auto add = [&](std::string title, std::string text) {
    Node* child = tree.Insert(Place::LastChild, tree.Root(), "");
    SetNodeTitle(child, title);
    child->text = std::move(text);
    return child;
  };
  Node* first = add("p", " %% One");
  add("P", " %% Two");
  add("a", "href = \"x.html\" %% link");
  add("a", "name=\"y\" %% place");
  add("p", " %% three");
  add("h1", " %% Stays");
  MergeParagraphNodes(node, first);
  EXPECT_EQ(node->text, " %% One CRLF  CRLF Two [[link!x.html]] place three");
  EXPECT_EQ(tree.Count(), 3u);
}
