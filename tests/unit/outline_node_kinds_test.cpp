#include <gtest/gtest.h>

#include <functional>

#include "base/words.h"
#include "outline/dated_entries.h"
#include "outline/declarations.h"
#include "outline/document.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/outline_text.h"
#include "outline/parts.h"
#include "settings/lists.h"
#include "settings/option.h"

// Each case is an outline, a question and the titles for which the answer is yes.
class NodeTests : public testing::Test {
 protected:
  ~NodeTests() override {
    MainDocument().tree.Clear();
    MainDocument().language = kNone;
  }

  Tree& Outline(int language, std::string_view text) {
    MainDocument().tree.Clear();
    MainDocument().language = language;
    InsertTabbedText(Place::LastChild, MainDocument().tree.Root(), text);
    return MainDocument().tree;
  }

  std::string Yes(int language, std::string_view text, const std::function<bool(const Node*)>& question) {
    std::string titles;
    for (const Node* node = Outline(language, text).Root()->Next(); node; node = node->Next()) {
      if (question(node)) titles += (titles.empty() ? "" : ", ") + node->title;
    }
    return titles;
  }
};

TEST_F(NodeTests, KindsAndSigns) {
  const std::string leaves = "a (in)\nb (inout)\nc (out) &\nd (in) | &\ne (in) =\n";
  EXPECT_EQ(Yes(kC, leaves, IsInNode), "a (in), d (in) | &, e (in) =");
  EXPECT_EQ(Yes(kLisp, leaves, IsInNode), "a (in), b (inout), d (in) | &, e (in) =");
  EXPECT_EQ(Yes(kLisp, leaves, IsOutOrInOutNode), "c (out) &");
  EXPECT_EQ(Yes(kC, leaves, IsPlainInNode), "a (in), d (in) | &");
  EXPECT_EQ(Yes(kC, leaves, HasArgumentOrTemplateSign), "c (out) &, e (in) =");
  EXPECT_EQ(Yes(kC, leaves, IsArgumentNode), "c (out) &, d (in) | &");
  EXPECT_FALSE(IsClassNode(nullptr) || IsArgumentNode(nullptr) || IsLoopNode(nullptr) || IsDirectiveNode(nullptr));
}

TEST_F(NodeTests, Directives) {
  const std::string names = "_postscript\n_calc\n_secret\n_TO\n_to\n_\n_unknown\n";
  EXPECT_EQ(Yes(kC, names, IsOptionSettingNode), "_postscript ()");
  EXPECT_EQ(Yes(kC, names, IsSettingNode), "_postscript (), _secret (), _to ()");
  EXPECT_EQ(Yes(kC, names, IsDirectiveNode), "_postscript (), _calc (), _secret (), _to (), _ ()");
  EXPECT_EQ(Yes(kC, names, IsMailFieldNode), "_TO (), _to ()");
}

TEST_F(NodeTests, StatementsGoOnInTheNextOne) {
  const std::string statements =
      "if\nelse\nif\nx (in)\nelseif\nif\ntry\ncatch\nfinally\ncatch\ncase\ndefault\n#if\n#else\nif\n";
  EXPECT_EQ(Yes(kCPP, statements, HasContinuationSibling), "if (), if (), try (), case (), #if ()");
  // Without a classification the answer is the same.
  option::ShowNodeKindNone = true;
  EXPECT_EQ(Yes(kCPP, statements, HasContinuationSibling), "if (), if (), try (), case (), #if ()");
  option::ShowNodeKindNone = false;
  EXPECT_EQ(Yes(kText, "while\n", IsLoopNode), "");
}

TEST_F(NodeTests, PlaceInTheTree) {
  EXPECT_FALSE(IsNumberedOutlineTree(Outline(kText, "_part\n")));
  EXPECT_FALSE(IsNumberedOutlineTree(Outline(kText, "a\n\t1\n")));
  EXPECT_FALSE(IsNumberedOutlineTree(Outline(kText, "a\n\t2026\n\t\t2\n")));
  EXPECT_TRUE(IsNumberedOutlineTree(Outline(kText, "_part\na\n\t1 () // file\n\t\t2\n")));

  Tree& tree = Outline(kC, "a\n\t_note\n\t\tb\n\tc\n\t\td\n");
  tree.Expand(tree.At(1));
  EXPECT_FALSE(IsSubtreeExpanded(tree.At(1)));
  tree.Expand(tree.At(4));
  EXPECT_TRUE(IsSubtreeExpanded(tree.At(1)));
}

TEST_F(NodeTests, Interfaces) {
  const std::string classes = "A () + // interface\nB () + |\nC () +\n";
  EXPECT_EQ(Yes(kJava, classes, IsInterfaceNode), "A () +, B () + |");
  EXPECT_EQ(Yes(kCPP, classes, IsInterfaceNode), "B () + |");
  EXPECT_EQ(Yes(kText, classes, IsInterfaceNode), "B () + |");
}

TEST_F(NodeTests, ConstructorsAndDestructors) {
  const std::string members =
      "Foo () +\n\tFoo\n\t~foo\n\tTIEHASH\n\tCreate\n\tdestroy\n\t__init__\n\tnew\nA::A\nTFoo.Create\n";
  EXPECT_EQ(Yes(kCPP, members, IsConstructorNode), "Foo (), TIEHASH (), A::A ()");
  EXPECT_EQ(Yes(kDelphi, members, IsConstructorNode), "Foo (), TIEHASH (), Create (), TFoo.Create ()");
  EXPECT_EQ(Yes(kPython, members, IsConstructorNode), "Foo (), TIEHASH (), __init__ ()");
  EXPECT_EQ(Yes(kPerl, members, IsConstructorNode), "Foo (), TIEHASH (), new ()");
  EXPECT_EQ(Yes(kSpecC, members, IsConstructorNode), "");
  EXPECT_EQ(Yes(kCPP, members, IsDestructorNode), "~foo ()");
  EXPECT_EQ(Yes(kPerl, members, IsDestructorNode), "~foo (), destroy ()");
}

TEST_F(NodeTests, Types) {
  const std::string types =
      "A () +\n\tP () + // struct\n\tQ () + // struct ~\n\tR () + &\n\tS () +\nB () + ~\nC () +\n";
  EXPECT_EQ(Yes(kCPP, types, [](const Node* node) { return IsInnerTypeNode(node); }), "P () +, Q () +, R () + &");
  EXPECT_EQ(Yes(kJava, types, IsEmptyClassNode), "P () +, Q () +, R () + &, S () +, C () +");
  EXPECT_EQ(Yes(kRuby, types, IsEmptyClassNode), "P () +, Q () +, R () + &, S () +, B () + ~, C () +");
  EXPECT_EQ(Yes(kCPP, types, IsEmptyClassNode), "");
}

TEST_F(NodeTests, WhatAFinderReturns) {
  const Tree& tree = Outline(kPerl,
                             "<<'EOT' (in)\n<<END (in)\nformat X (in)\n__END__ (in)\n__END__ (out)\n"
                             "#include // \"a.h\"\n#include // <b.h>\n#Include // c.h\n");
  EXPECT_EQ(PerlTextTerminatorOf(tree.At(1)), "EOT");
  EXPECT_EQ(PerlTextTerminatorOf(tree.At(2)), "END");
  EXPECT_EQ(PerlTextTerminatorOf(tree.At(3)), ".");
  EXPECT_EQ(PerlTextTerminatorOf(tree.At(4)), "");
  EXPECT_FALSE(IsPerlTextBlockNode(tree.At(5)));
  EXPECT_EQ(IncludeFileOf(tree.At(6)), "a.h");
  EXPECT_FALSE(IsIncludeNode(tree.At(7)));
  EXPECT_EQ(IncludeFileOf(tree.At(8)), "c.h");
}

TEST_F(NodeTests, Parts) {
  Tree& tree = Outline(kC, "_part // a.c\n\tx\n\t\t_part // b.png\n\t\t\ty\n\t_part // c.pat\n\t\tz\n");
  const PartPlace place = FindPart(tree.At(4), true);
  EXPECT_EQ(place.part, tree.At(1));
  EXPECT_EQ(place.child, tree.At(2));
  EXPECT_EQ(FindPart(tree.At(1), true).child, tree.At(1));
  EXPECT_FALSE(IsInPart(tree.At(1), false));
  EXPECT_EQ(FindPart(tree.At(6), true).part, tree.At(5));
  EXPECT_EQ(FindSourcePart(tree.At(6)).part, tree.At(1));

  const std::string parts = "_part // a.c\n_part // a.pat\n_part // .css\n_part // a.txt\n_part\n_test // b.pat\n";
  const auto heads = [&](const std::function<bool(const Node*)>& question) {
    std::string found;
    for (const Node* node = Outline(kC, parts).Root()->Next(); node; node = node->Next()) {
      if (question(node)) found += "[" + GetNodeHeadText(node) + "]";
    }
    return found;
  };
  EXPECT_EQ(heads(IsSourcePartNode), "[a.c]");
  EXPECT_EQ(heads(IsPatPartNode), "[a.pat][b.pat]");
  EXPECT_EQ(heads(IsCssPartNode), "[.css]");
  EXPECT_EQ(heads(HasPatOrNoExtHead), "[a.pat][][b.pat]");
}

TEST_F(NodeTests, NotesAndComments) {
  const std::string nodes = "_note\n\ta\n_commentout\n\tb\n_tbd\n_comment // x.html\n_ // y\n_doc\n\tc\n";
  EXPECT_EQ(Yes(kC, nodes, IsInNoteNode), "_note (), a (), _commentout (), b ()");
  EXPECT_EQ(Yes(kText, nodes, IsInNoteNode), "_note (), a ()");
  EXPECT_EQ(Yes(kC, nodes, IsInNoteOrDocNode), "_note (), a (), _commentout (), b (), _doc (), c ()");
  EXPECT_EQ(Yes(kC, nodes, IsCommentLikeNode), "_comment (), _ ()");
  EXPECT_EQ(Yes(kC, nodes, IsLinkCommentNode), "_comment ()");
}

TEST_F(NodeTests, SectionsOfLexAndYacc) {
  const std::string sections = "a\n\tb\n%%\nc\n%%\nd\n";
  EXPECT_EQ(Yes(kLex, sections, IsBeyondDefinitionSection), "b (), d ()");
  EXPECT_EQ(Yes(kYacc, sections, IsBeyondDefinitionSection), "d ()");
}

TEST_F(NodeTests, Dates) {
  const Tree& tree = Outline(kText, "Design\nx\n2026/3/7(Sat)\n\t2026/3/8(Sun)\n\t\t2026/3/9(Mon)\nx\n");
  EXPECT_FALSE(FindDateNumber(tree.At(3)));
  Lists.dateFormatOfWeblogs.SetCurrent("yyyy\"/\"m\"/\"d\"(\"ddd\")\"");
  ASSERT_TRUE(FindDateNumber(tree.At(3)));
  EXPECT_EQ(FindDateNumber(tree.At(3))->twoDigits, "07");
  EXPECT_FALSE(FindDateNumber(tree.At(4)));
  EXPECT_TRUE(FindDateNumber(tree.At(5)));
  EXPECT_FALSE(FindDateNumber(tree.At(6)));
  Lists.dateFormatOfWeblogs.SetCurrent("");
}

TEST(Words, Literals) {
  struct Case {
    int language;
    std::string_view text;
    bool number;
  };
  const Case cases[] = {
      {kC, "", false},        {kC, "1.2.3", true},    {kC, "-1", false},      {kC, "1e5", false},
      {kC, "0xFF", true},     {kC, "0xfg", false},    {kBasic, "&O17", true}, {kBasic, "&o18", false},
      {kDelphi, "$ff", true}, {kDelphi, "$1", false}, {kDelphi, "$12", true}, {kJava, "Color.red", true},
      {kC, "Color.x", false}, {kNQC, "@0xff", true},  {kC, "@0xff", false},   {kJava, "Math.PI", true},
  };
  for (const Case& each : cases) EXPECT_EQ(IsNumberLiteral(each.text, each.language), each.number) << each.text;

  EXPECT_TRUE(IsNumeric("0") && IsNumeric("10") && !IsNumeric("01") && !IsNumeric("") && !IsNumeric("1 "));
  EXPECT_TRUE(IsOperatorSymbol("new", false) && !IsOperatorSymbol("new") && IsOperatorSymbol("->"));
  EXPECT_TRUE(IsQualifiedIdentifier("_a1.2b") && !IsQualifiedIdentifier("1a.b") && !IsQualifiedIdentifier("a.b.c"));
  EXPECT_TRUE(HasEmptyCallParens("() x") && HasEmptyCallParens("a->()") && !HasEmptyCallParens("a()"));
  EXPECT_EQ(ParseLineNumberSpec(" 12 , 5 ")->second, 5);
  for (const char* other : {"12,", "1 2", "99999999999999999999"}) EXPECT_FALSE(ParseLineNumberSpec(other));
}
