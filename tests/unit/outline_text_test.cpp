#include "outline/outline_text.h"

#include <gtest/gtest.h>

#include "outline/node_setters.h"

namespace {

// Levels, titles and texts, one node after the other.
std::string Shape(const Node* top) {
  std::string shape;
  const Node* end = top->NextOutside();
  for (const Node* node = top; node != end; node = node->Next()) {
    shape.append(node->Level(), '.').append(node->title);
    if (!node->text.empty()) shape.append("{").append(node->text).append("}");
    shape += '\n';
  }
  return shape;
}

}  // namespace

TEST(OutlineText, ComesBackByteForByte) {
  const std::string_view texts[] = {
      "root ()\n",
      "root () //  %% File: a.c CRLF x\n",
      "root ()\n\tmain () // head %% body\n\t\tx (in) * // int\n\tf () //   note\n\tg () // int x %% \n",
      "root ()\n\th () // a CRLF  CRLF b\n\tsee http://a.b/c ()\n\tsee http://a.b/c () // d\n",
      "root ()\n\ta\tb () // c\td\n\tあ () // 説明 %% 本文 CRLF 次\n",
      "root ()\n\t// a b ()\n\t//c (out) // int\n\t // a b ()\n",
  };
  for (const std::string_view text : texts) {
    Tree tree;
    ParseTreeFile(tree, text);
    EXPECT_EQ(WriteTreeText(tree.Root()), text);
  }
}

TEST(OutlineText, ReadsEveryLineOfAFile) {
  struct Row {
    std::string_view text, shape;
  };
  const Row rows[] = {
      // Deeper by any amount is a child; shallower climbs as many real parents as tabs are missing.
      {"root ()\n\ta\n\t\t\t\tb\n\t\t\tc\n", "root ()\n.a\n..b\n.c\n"},
      {"root ()\n\t\t\ta\n\tb\n", "root ()\n.a\n.b\n"},
      // Beside the root there is no place.
      {"root ()\n\ta\nb\n\tc\n\td\ne\n", "root ()\n.a\n.b\n..c\n..d\n.e\n"},
      {"root ()\nb\n\tc\n", "root ()\n.b\n..c\n"},
      {"my root // x\n\ta\n", "root ()\n.my root{x}\n..a\n"},
      {"root\n\ta\n", "root ()\n.a\n"},
      {"root ()\n\ta\n\n   \n\tb\n", "root ()\n.a\n.b\n"},
      {"root () // x\n\ta\nroot () // y\n\tb\n", "root (){x}\n.a\n.root (){y}\n..b\n"},
      // A body without the comment mark.
      {"root ()\n\ta () %% b // c\n", "root ()\n.a (){ %% b // c}\n"},
      {"root ()\n\ta // b CRLF  CRLF ", "root ()\n.a{b}\n"},
  };
  for (const Row& row : rows) {
    Tree tree;
    ParseTreeFile(tree, row.text);
    EXPECT_EQ(Shape(tree.Root()), row.shape) << row.text;
  }
}

TEST(OutlineText, WritesOneLineForEachNode) {
  Tree tree;
  Node* node = tree.Insert(Place::LastChild, tree.Root(), "\ta\nb () // preview");
  node->text = "x\ny\r\nz";
  tree.Insert(Place::LastChild, node, "c ()")->text = " %% ";
  EXPECT_EQ(WriteTreeText(tree.Root()), "root ()\n\ta b () // x CRLF y CRLF z\n\t\tc ()\n");
  EXPECT_EQ(WriteTreeText(node->FirstChild()), "\t\tc ()\n");
}

TEST(OutlineText, IsInsertedAtAPlace) {
  struct Row {
    Place place;
    int anchor;
    std::string_view text, shape;
  };
  // Into: root, 1: a, 2: its child b, 3: c.
  const Row rows[] = {
      {Place::After, 2, "\t\tx\n\t\t\ty\n\t\tz\n", "a .b .x ..y .z c"},
      {Place::Before, 3, "x\ny\n", "a .b x y c"},
      {Place::LastChild, 1, "x\n\t\t\ty\n\t\tz\n", "a .b .x ..y ..z c"},
      {Place::LastChild, 0, "\tx\n\ty\nz\n\tw\n", "a .b c x y z .w"},
      {Place::LastChild, 0, "x\n\ny\n", "a .b c x y"},
      {Place::LastChild, 0, "\tx\n\n\ty\n", "a .b c x y"},
      {Place::After, 1, "root ()\n\tx\n\t\ty\n\tz", "a .b x .y z c"},
  };
  for (const Row& row : rows) {
    Tree tree;
    ParseTreeFile(tree, "root ()\n\ta\n\t\tb\n\tc\n");
    const std::vector<Node*> top = InsertTabbedText(row.place, tree.At(row.anchor), row.text);
    ASSERT_FALSE(top.empty());
    std::string shape;
    for (const Node* node = tree.At(1); node; node = node->Next()) {
      shape.append(shape.empty() ? "" : " ").append(node->Level() - 1, '.').append(node->title, 0, 1);
    }
    EXPECT_EQ(shape, row.shape) << row.text;
  }
}

TEST(OutlineText, GivesItsRootTextToTheRoot) {
  Tree tree;
  InsertTabbedText(Place::LastChild, tree.Root(), "root () // x\n\ta ()\n");
  EXPECT_EQ(Shape(tree.Root()), "root (){x}\n.a ()\n");
  // A document that says something of itself keeps that. Only a line without tabs is a root's.
  InsertTabbedText(Place::LastChild, tree.Root(), "root () // z\n\tb () // y\n");
  InsertTabbedText(Place::LastChild, tree.Root(), "\troot ()\n\t\tc ()\n");
  EXPECT_EQ(Shape(tree.Root()), "root (){x}\n.a ()\n.b (){y}\n.root ()\n..c ()\n");
}
