#include "outline/markup.h"

#include <gtest/gtest.h>

#include "outline/completion.h"
#include "outline/node_colour.h"
#include "outline_fixture.h"
#include "platform/clock.h"
#include "settings/lists.h"

namespace {

TEST(Markup, KnowsElementsAndAttributes) {
  const std::pair<std::string_view, bool> tags[] = {{"/table", true}, {"br/", true}, {"br /", true},
                                                    {"Table", false}, {"h7", false}, {"", false}};
  for (const auto& [name, isTag] : tags) EXPECT_EQ(IsHtmlTagName(name), isTag) << name;

  const TestOutline tree(kHTML,
                         "a () // name=\"top\"\na () // name=\"a\"b\"\nsrc (out) // 'img/x.gif'\nhtml (out) //\n"
                         "!doctype () // x SYSTEM \"my.dtd\"\ndocs () / // docs\n\tbody ()\n\t\t_text () $ // x\n");
  EXPECT_EQ(AnchorNameOf(tree("a")), "top");
  EXPECT_EQ(AnchorNameOf(tree("a", 2)), std::nullopt);
  EXPECT_EQ(SrcAttributeFileOf(tree("src")), "x.gif");
  EXPECT_EQ(HtmlLinkTargetOf(tree("html")), std::nullopt);
  EXPECT_EQ(DtdFileOf(tree("!doctype")), "my.dtd");
  EXPECT_EQ(FindFolderNode(tree("_text")), tree("docs"));
  EXPECT_FALSE(IsFolderPageNode(tree("docs")));
}

TEST(Markup, FindsEmbeddedScript) {
  const std::string_view page =
      "% () // @ Language=\"PerlScript\"\n% ()\n\tx ()\nscript ()\n\ttype (out) // text/vbscript\n\ty ()\n"
      "Script ()\n\tz ()\ndiv ()\n";
  struct Case {
    int tree;
    const char* node;
    int number;
    std::optional<int> opens;
    bool inside;
  };
  const Case cases[] = {
      {kAsp, "%", 2, kPerl, true},
      {kC, "%", 2, std::nullopt, true},
      {kHTML, "script", 1, kVBScript, true},
      {kHTML, "type", 1, std::nullopt, false},
      {kHTML, "y", 1, std::nullopt, true},
      {kHTML, "Script", 1, kJavaScript2, true},
      {kVRML, "Script", 1, std::nullopt, true},
      {kHTML, "div", 1, std::nullopt, false},
  };
  for (const Case& each : cases) {
    const TestOutline tree(each.tree, page);
    EXPECT_EQ(EmbeddedScriptLanguageOf(tree(each.node, each.number)), each.opens) << each.node;
    EXPECT_EQ(IsInScriptBlock(tree(each.node, each.number)), each.inside) << each.node;
  }
  const TestOutline tree(kHTML, "f ()\n");
  MainDocument().role = {.isPart = true, .isScript = true};
  EXPECT_EQ(FindScriptBlock(tree("f")).language, kJavaScript2);
  EXPECT_TRUE(IsScriptContext(tree("f")));
}

TEST(Completion, LooksInListsThenAround) {
  const TestOutline tree(kText, "apex ()\nap () // fig\napple ()\napricot () // pear\n");
  const CompletionLookup nothing = [](const CompletionQuery&) { return std::nullopt; };
  const auto complete = [&](std::string_view line, const CompletionLookup& lookup) {
    return CompleteLastWord({.language = kText, .line = line, .node = tree("ap")}, lookup);
  };
  EXPECT_EQ(complete("an ap", nothing).text, "an apple");
  EXPECT_EQ(complete("an ape", nothing).text, "an apex");
  EXPECT_EQ(complete("x () // pe", nothing).text, "x () // pear");
  EXPECT_FALSE(complete("x zz", nothing).found);
  EXPECT_EQ(complete("x zz", nothing).text, "x ");
  EXPECT_EQ(complete("x ", nothing).text, "");

  SetClock({2026, 3, 7});
  Lists.dateFormatToMemos.SetCurrent("yyyymmdd");
  EXPECT_EQ(complete("on 2026", nothing).text, "20260307");
  AddReplacePattern("%%", "// zebra %%");
  EXPECT_EQ(complete("a zeb", nothing).text, "a zebra");

  CompletionQuery asked;
  const CompletionLookup list = [&](const CompletionQuery& query) {
    asked = query;
    return query.word == ".b" ? std::optional<std::string>("<body>") : std::nullopt;
  };
  EXPECT_EQ(complete("a<.b", list).text, "a<body>");
  EXPECT_TRUE(asked.takesComment);
  EXPECT_TRUE(asked.file.ends_with("Completions_Text.pat"));
  complete("a .b", list);
  EXPECT_FALSE(asked.takesComment);
}

TEST(NodeColour, FollowsTheSigns) {
  const TestOutline tree(kC, "a () ? *\nb () #\nc ()\nd (in) |\ne () ? * / %\n");
  SignColours colours;
  for (uint32_t i = 0; i < 14; ++i) colours.signs[i] = i + 1;
  colours.protectedNode = 99;
  EXPECT_EQ(GetNodeSignColor(tree("a"), 50, colours), 9u);
  EXPECT_EQ(GetNodeAttrColor(tree("a"), 50, colours), 1u);
  EXPECT_EQ(GetNodeAttrColor(tree("b"), 50, colours), 99u);
  EXPECT_EQ(GetNodeAttrColor(tree("c"), 50, colours), 50u);
  EXPECT_EQ(GetNodeSignColor(tree("d"), 50, colours), 50u);
  EXPECT_EQ(GetNodeAttrColor(tree("e"), 50, colours), 0u);
}

}  // namespace
