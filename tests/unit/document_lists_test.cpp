#include "document/lists/list_outline.h"

#include "document_fixture.h"
#include "outline/node_setters.h"
#include "outline/setting_nodes.h"
#include "outline/styles.h"
#include "settings/own_files.h"

TEST(ListOutline, IsKeptInOrder) {
  struct Row {
    std::string_view list, title, text;
    ListUse use;
    std::string_view prefix, result;
    size_t index;
    bool changed;
  };
  const std::string_view list = "root ()\n\talpha ()\n\t\tbelow ()\n\tgamma () //  %% g\n";
  const Row rows[] = {
      {list, "beta", "", ListUse::Add, "", "root ()\n\talpha ()\n\t\tbelow ()\n\tbeta ()\n\tgamma () //  %% g\n", 3,
       true},
      {list, "Zeta", "a\nb", ListUse::Add, "",
       "root ()\n\talpha ()\n\t\tbelow ()\n\tgamma () //  %% g\n\tZeta () //  %% a CRLF b\n", 4, true},
      {list, "Änis", "", ListUse::Add, "", "root ()\n\talpha ()\n\t\tbelow ()\n\tÄnis ()\n\tgamma () //  %% g\n", 3,
       true},
      {list, "alpha", "", ListUse::Add, "", list, 1, false},
      {"", "beta", "", ListUse::Add, "", "root ()\n\tbeta ()\n", 1, true},
      // Words: a bare one takes the text, one with a text keeps it.
      {list, "alpha", "x", ListUse::Add, "\talpha ()",
       "root ()\n\talpha () //  %% x\n\t\tbelow ()\n\tgamma () //  %% g\n", 1, true},
      {list, "gamma", "x", ListUse::Replace, "\tgamma ()", "root ()\n\talpha ()\n\t\tbelow ()\n\tgamma () //  %% x\n",
       3, true},
      {list, "gamma", "", ListUse::Delete, "\tgamma ()", "root ()\n\talpha ()\n\t\tbelow ()\n", 0, true},
      // What stands below an entry goes with it, or with the one that takes its place.
      {list, "alpha", "", ListUse::Delete, "\talpha ()", "root ()\n\tgamma () //  %% g\n", 0, true},
      {list, "zeta", "", ListUse::Replace, "\talpha ()", "root ()\n\tgamma () //  %% g\n\tzeta ()\n\t\tbelow ()\n", 2,
       true},
      {list, "delta", "", ListUse::Delete, "\tdelta ()", list, 0, false},
  };
  for (const Row& row : rows) {
    const ListEdit edit = EditListText(row.list, row.title, row.text, row.use, row.prefix);
    EXPECT_EQ(edit.text, row.result) << row.title;
    EXPECT_EQ(edit.index, row.index) << row.title;
    EXPECT_EQ(edit.changed, row.changed) << row.title;
  }
}

using DocumentStyles = DocumentTest;

TEST_F(DocumentStyles, ComeFromOutlinesAndNodes) {
  WriteFile(
      TemplatePath("Colors.pat"),
      "root ()\r\n\tPlain ()\r\n\t\tMain (out) // #111111\r\n\tSea () //  %% blue\r\n\t\tMain (out) // #000080\r\n"
      "\t\t_note () // commented out\r\n\t\t\tSub (out) // red\r\n\t\tLink (out) // green\r\n");
  Open("root ()\n\tx ()\n\t_maincolor () // navy\n");
  ReadColorScheme(document_, "Sea");
  EXPECT_EQ(Shape(tree_), "_color (){Sea} x () _maincolor (){navy}");
  EXPECT_EQ(MainDocument().colours.main, "navy");
  EXPECT_EQ(MainDocument().colours.link, "green");
  EXPECT_EQ(MainDocument().colours.sub, "");
  EXPECT_EQ(MainDocument().colours.background, "black");

  WriteFile(TemplatePath("ItemNumber.pat"),
            "root ()\r\n\tStd ()\r\n\t\t1.\\t () // - %% \"<b>\" \"</b>\"\r\n\t\t(1) () //  %% x CRLF y\r\n");
  CreateNode(Place::LastChild, tree_.Root(), "_itemnumber ()", "Std");
  const std::vector<ItemNumberLevel> levels = ReadItemNumberSetting(document_);
  ASSERT_EQ(levels.size(), 2u);
  EXPECT_EQ(levels[0].prefix, "1.\t");
  EXPECT_EQ(levels[0].underline, "-");
  EXPECT_EQ(levels[0].titlePrefix, "<b>");
  EXPECT_EQ(levels[0].bodyPrefix, "</b>");
  EXPECT_EQ(levels[1].titlePrefix, "x\ny");
}

TEST_F(DocumentStyles, SettingNodesAreReadFromTheTop) {
  Open(
      "root ()\n\t_args (in) // no\n\t_args () // first\n\t_args () // second\n\t_noparagraph (in)\n"
      "\t_charset () // UTF-8\n\t_baseimgurl () // http://a//\n\t_opt () // -O\n\t_opt2compile () // -g\n"
      "\tx ()\n\t\t_author () // deep\n");
  document_.language = kC;
  ReadRunSettingNodes(tree_);
  ReadPageSettingNodes(tree_);
  EXPECT_EQ(MainDocument().settings.runArguments, "first");
  EXPECT_EQ(MainDocument().settings.compileOptions, "-O -g ");
  EXPECT_EQ(MainDocument().settings.runOptions, "");
  EXPECT_TRUE(MainDocument().settings.noParagraph);
  EXPECT_EQ(MainDocument().settings.charset, 2);
  EXPECT_EQ(MainDocument().settings.baseImageUrl, "http://a/");
  EXPECT_EQ(MainDocument().settings.author, "me");
  document_.language = kPerl;
  ReadRunSettingNodes(tree_);
  EXPECT_EQ(MainDocument().settings.runOptions, "-O ");
}
