#include <gtest/gtest.h>

#include "document/colour_schemes.h"
#include "document/language.h"
#include "outline/node_text.h"
#include "outline/outline_text.h"
#include "platform/files.h"
#include "settings/command.h"
#include "settings/own_files.h"
#include "settings/settings.h"

namespace {

struct TreeLanguage : testing::Test {
  void TearDown() override {
    MainDocument().tree.Clear();
    MainDocument().language = kNone;
    MainDocument().fileName.clear();
  }
};

}  // namespace

TEST_F(TreeLanguage, ANewLanguageClassifiesTheNodesAgain) {
  Tree& tree = MainDocument().tree;
  Node* node = tree.Insert(Place::LastChild, tree.Root(), "if ()");
  node->rec.keywordCode = kwIf;
  MainDocument().language = kC;
  MainDocument().fileName = "/work/a.pat";
  SetTreeLanguage(kC);
  EXPECT_EQ(MainDocument().sourceFile, "/work/a.c");
  EXPECT_EQ(node->rec.keywordCode, kwIf);
  SetTreeLanguage(kVBScript);
  EXPECT_EQ(node->rec.keywordCode, kNotClassified);
  EXPECT_EQ(Settings.defaultLangForHtml, kVBScript);
  SetTreeLanguage(kHTML);
  EXPECT_EQ(Settings.defaultLangForHtml, kVBScript);
}

TEST_F(TreeLanguage, FamiliesShareTheirIndentation) {
  SetIndentOf(kPHP, "\t");
  EXPECT_EQ(Settings.indents[kPHP3], "\t");
  EXPECT_NE(Settings.indents[kPerl], "\t");
}

TEST_F(TreeLanguage, ColourSchemesAreTheTopmostNodes) {
  MakeFolders(TemplatesFolder());
  WriteFile(TemplatePath("Colors.pat"),
            "root ()\r\n\tBlue () // x %% sea\r\n\t\tpart ()\r\n\t_path ()\r\n\tRed ()\r\n");
  const auto schemes = ColourSchemes();
  ASSERT_EQ(schemes.size(), 2u);
  EXPECT_EQ(schemes[0].name + schemes[0].note + "|" + schemes[1].name, "Blue %% sea|Red");
  DeleteFile(TemplatePath("Colors.pat"));
}

TEST_F(TreeLanguage, TasksTellTheirRealDuration) {
  Tree& tree = MainDocument().tree;
  const auto add = [&](TNodeKind kind, const char* name, const char* text) {
    Node* node = tree.Insert(Place::LastChild, tree.Root(), name);
    node->rec.kind = kind;
    node->rec.name = name;
    node->text = text;
    return node;
  };
  add(nkIn, "plan", "08/04/01");
  Node* task = add(nkFunc, "task", "build (3) # 9");
  Node* vague = add(nkFunc, "vague", "some day");
  add(nkOut, "other", "08/04/02");
  add(nkOut, "plan", "08/04/03");
  Command command;
  FindCommand("SetRealDurations")(command);
  EXPECT_EQ(GetNodeHeadText(task), "build (3) # 9");  // another node stands between it and its end
  tree.Delete(vague);
  FindCommand("SetRealDurations")(command);
  EXPECT_EQ(GetNodeHeadText(task), "build (3) # 3");
}
