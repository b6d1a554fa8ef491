#include "outline/node_text.h"

#include <gtest/gtest.h>

#include "base/line_marks.h"
#include "base/text.h"
#include "outline/description.h"
#include "outline/document.h"
#include "outline/title.h"
#include "settings/option.h"

TEST(NodeText, HeadAndBody) {
  struct Case {
    std::string_view text, head, body;
  };
  const Case cases[] = {
      {"", "", ""},
      {" %% body", "", "body"},
      {"int a  %% b %% c", "int a", "b %% c"},
      {"int a %%b", "int a ", "b"},
      {"  note", "  note", ""},
      {R"("100%% of %d", n %% how much)", R"("100%% of %d", n)", "how much"},
      {R"(a 12" disk %% its "size")", R"(a 12" disk)", R"(its "size")"},
  };
  for (const Case& each : cases) {
    EXPECT_EQ(HeadOfText(each.text), each.head);
    EXPECT_EQ(BodyOfText(each.text), each.body);
  }
}

TEST(NodeText, LineBreaks) {
  EXPECT_EQ(EncodeLineBreaks("a\nb\n\nc"), "a CRLF b CRLF  CRLF c");
  EXPECT_EQ(EncodeLineBreaks("a\r\nb\rc"), "a CRLF bc");
  EXPECT_EQ(EncodeLineBreaks("a\rb"), "a CRLF b");
  EXPECT_EQ(DecodeLineBreaks("a CRLF  CRLF  b CRLF"), "a\n\n b");
  for (const char* text : {"a CRLF b", "a CRLF", "CRLF b", "a CRLF\nCRLF b", "CRLF CRLF CRLF", "a\nCRLF\nb"}) {
    EXPECT_EQ(RestoreLineMarkWords(DecodeLineBreaks(EncodeLineBreaks(KeepLineMarkWords(text)))),
              text);  // the word itself
  }
}

TEST(NodeText, SplitNodeLine) {
  struct Case {
    std::string_view line, kept, title, text;
  };
  const Case cases[] = {
      {"f ()", "", "f ()", ""},
      {"f () // int a %% body", "", "f ()", "int a %% body"},
      {"f () // int a  %% body", "old", "f ()", "int a %% body"},
      {"f () //  note", "", "f ()", "  note"},
      {"f () //   note", "", "f ()", "  note"},
      {"f ()//x", "", "f ()", "x"},
      {"root () //  %% File: a.pat CRLF x", "", "root ()", " %% File: a.pat CRLF x"},
      {"f () // int a", "old", "f ()", "int a %% old"},
      {"f ()", "old", "f ()", " %% old"},
      {"see http://x.y/z ()", "", "see http://x.y/z ()", ""},
      {"https://x // http://y", "", "https://x", "http://y"},
      {"f () // a CRLF  CRLF  CRLF", "", "f ()", "a"},
      {"f () %% x // y", "", "f ()", " %% x // y"},
      {"%% ()", "", "%% ()", ""},
      {"print () // '%d%%' % n %% share", "", "print ()", "'%d%%' % n %% share"},
  };
  for (const Case& each : cases) {
    const NodeLine line = SplitNodeLine(each.line, each.kept);
    EXPECT_EQ(line.title, each.title) << each.line;
    EXPECT_EQ(line.text, each.text) << each.line;
  }
}

TEST(NodeText, Preview) {
  struct Case {
    int language;
    std::string body;
    std::string preview, bare;
  };
  const std::string x50 = Repeat("x", 50);
  const Case cases[] = {
      {kC, "", "", ""},
      {kC, "  one line", "  one line", "  one line"},
      {kC, x50 + "1234", x50 + "1234", x50 + "1234"},
      {kC, x50 + "1234567890", x50 + " .....", x50 + " ....."},
      {kC, "x" + Repeat("日", 40), "x" + Repeat("日", 24) + " .....", "x" + Repeat("日", 24) + " ....."},
      {kC, "a CRLF b", "a ...", "a"},
      {kC, "a CRLF ", "a", "a"},
      {kC, "// note CRLF x = 1;", "... x = 1;", "x = 1;"},
      {kC, "// note CRLF /* b */ CRLF  CRLF x = 1; CRLF y", "... x = 1; ...", "x = 1;"},
      {kC, "// note CRLF # b", "// note ...", "// note"},
      {kText, "- note CRLF b", "- note ...", "- note"},
      {kText, " CRLF b", "... b", "b"},
  };
  option::DivideUpAndDown = false;
  for (const Case& each : cases) {
    const ScopedReading language(MainDocument().tree, each.language);
    Node* root = MainDocument().tree.Root();
    root->text = " %% " + each.body;
    EXPECT_EQ(GetNodeTextPreview(root), each.preview) << each.body;
    EXPECT_EQ(GetNodeTextPreview(root, false), each.bare) << each.body;
  }
  option::DivideUpAndDown = true;
  MainDocument().tree.Root()->text.clear();
}

TEST(NodeText, DisplayedTitle) {
  Tree tree;
  Node* node = tree.Root();
  SetNodeTitle(node, "f () *");
  EXPECT_EQ(DisplayedTitle(node), "f () *");
  node->text = "int a %% x CRLF y";
  EXPECT_EQ(DisplayedTitle(node), "f () * // int a %% x ...");
  node->text = " %% x";
  EXPECT_EQ(DisplayedTitle(node), "f () * %% x");
}

TEST(Description, IsTheTextBehindTheHeader) {
  struct Case {
    std::string_view body;
    bool paragraph;
    std::string_view title, rest;
  };
  const Case cases[] = {
      {"File: a.c CRLF Date CRLF  CRLF ---------- CRLF Sample CRLF more", false, "Sample", "more"},
      {"File: a.c CRLF Date", true, "", ""},
      {"A  sample CRLF 　program CRLF  CRLF more", true, "A sample program", "more"},
      {"[[Home!index.html]] CRLF more", true, "Home", "more"},
      {"Wind CRLF  CRLF    G CRLF The wind", true, "Wind", "   G\nThe wind"},  // chords above their words
  };
  Tree tree;
  for (const Case& each : cases) {
    tree.Root()->text = " %% " + std::string(each.body);
    const Description description = GetDocumentDescription(tree, each.paragraph);
    EXPECT_EQ(description.title, each.title) << each.body;
    EXPECT_EQ(description.rest, each.rest) << each.body;
  }
}
