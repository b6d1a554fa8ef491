#include <gtest/gtest.h>

#include "app/menu_rules.h"
#include "base/text.h"
#include "settings/lists.h"
#include "settings/menu_model.h"
#include "settings/option.h"
#include "settings/settings.h"

namespace {

// The items among these that the menu shows in this situation, greyed ones in parentheses.
std::string Offered(std::string_view menu, const MenuContext& context, const std::string& names) {
  ResetMenu(*FindItem(menu));
  ApplyMenuRules(menu, context);
  std::vector<std::string> offered;
  for (const std::string& name : Split(names, " ")) {
    const MenuItem* item = FindItem(name);
    if (!item) {
      offered.push_back("no item " + name);
    } else if (item->state.visible) {
      offered.push_back(item->state.enabled ? name : "(" + name + ")");
    }
  }
  return Join(offered, " ");
}

MenuContext EmptyDocument() { return {}; }

// The second of three siblings on the first level, with two children.
MenuContext NodeOf(int language) {
  MenuContext c;
  c.nodes = c.documentNodes = 8;
  c.depth = 1;
  c.siblings = 3;
  c.children = 2;
  c.hasPrevious = c.hasNext = c.isFollowed = true;
  c.selectsDocumentRoot = false;
  c.language = c.documentLanguage = c.nodeLanguage = language;
  c.file = c.documentFile = "/home/me/notes.pat";
  return c;
}

}  // namespace

TEST(MenuRules, FollowTheSelection) {
  const std::string edits = "Cut1 DeleteNode DeleteParent AddLeaf PasteBefore SelectRoot SelectLastChild";
  EXPECT_EQ(Offered("PopupMenu1", EmptyDocument(), edits), "");
  EXPECT_EQ(Offered("PopupMenu1", NodeOf(kText), edits), edits);

  MenuContext leaf = NodeOf(kText);
  leaf.children = 0;
  leaf.isLeaf = true;
  EXPECT_EQ(Offered("PopupMenu1", leaf, edits), "Cut1 DeleteNode AddLeaf PasteBefore SelectRoot");
  leaf.editing = true;
  EXPECT_EQ(Offered("PopupMenu1", leaf, "DeleteParent"), "DeleteParent");

  MenuContext links = NodeOf(kText);
  links.tree = 3;
  EXPECT_EQ(Offered("PopupMenu1", links, edits), "Cut1 DeleteNode DeleteParent SelectRoot SelectLastChild");
}

TEST(MenuRules, GreyWhatHasNothingToWorkOn) {
  MenuContext c = NodeOf(kText);
  const std::string ofNode = "ActivateWithURL ViewURL ActivateWithFile SendToOpen";
  EXPECT_EQ(Offered("PopupMenu2", c, ofNode), "(ActivateWithURL) (ViewURL) (ActivateWithFile) (SendToOpen)");
  c.nodeAddress = "pages/index.html";
  EXPECT_EQ(Offered("PopupMenu2", c, ofNode), "ActivateWithURL (ViewURL) (ActivateWithFile) (SendToOpen)");
  c.nodeAddress = "https://example.org/";
  c.namesFile = true;
  EXPECT_EQ(Offered("PopupMenu2", c, ofNode), ofNode);

  const std::string trees = "DiffOutLine DiffOutLine2 DiffOutLine3";
  c.playNodes = 3;
  EXPECT_EQ(Offered("PopupMenu2", c, trees), "DiffOutLine (DiffOutLine2) (DiffOutLine3)");
  c.linkNodes = 2;
  EXPECT_EQ(Offered("PopupMenu2", c, trees), trees);
  option::DisableEnableControl = true;
  c = NodeOf(kText);
  EXPECT_EQ(Offered("PopupMenu2", c, ofNode), ofNode);
  option::DisableEnableControl = false;
}

TEST(MenuRules, FollowTheLanguage) {
  const std::string options = "IndentAtAssign OutDeclOnly QuoteAttribute GenWithNew GenFilePerClass CheckLt";
  EXPECT_EQ(Offered("Language", NodeOf(kText), options), "CheckLt");
  EXPECT_EQ(Offered("Language", NodeOf(kCPP), options), "IndentAtAssign OutDeclOnly GenWithNew");
  EXPECT_EQ(Offered("Language", NodeOf(kJava), options), "IndentAtAssign GenWithNew GenFilePerClass");
  EXPECT_EQ(Offered("Language", NodeOf(kXML), options), "QuoteAttribute CheckLt");
  // What one language hid another one shows again.
  EXPECT_EQ(Offered("Language", NodeOf(kCPP), options), "IndentAtAssign OutDeclOnly GenWithNew");

  // Who works in an edit panel sets the indentation of the file there.
  MenuContext panel = NodeOf(kText);
  panel.inDocument = false;
  panel.page = "EditPanel";
  panel.memoLanguage = kJava;
  Offered("Language", panel, "");
  EXPECT_EQ(FindItem("MenuSetIndent")->Caption(), "indent for Java(&I)");

  EXPECT_EQ(Offered("PopupMenu2", NodeOf(kText), "GenHtmlFromText InsertInclude"), "GenHtmlFromText");
  EXPECT_EQ(Offered("PopupMenu2", NodeOf(kC), "GenHtmlFromText InsertInclude"), "InsertInclude");
}

TEST(MenuRules, NameTheSignsOfANode) {
  MenuContext c = NodeOf(kCPP);
  c.signMeanings[4] = "static";
  c.signMeanings[9] = "const";
  c.signs = 1 << 9;
  EXPECT_EQ(Offered("PopupMenu4", c, "public3 static3 const3"), "static3 const3");
  EXPECT_EQ(FindItem("static3")->Caption(), "toggle static");
  EXPECT_FALSE(FindItem("static3")->Checked());
  EXPECT_TRUE(FindItem("const3")->Checked());
}

TEST(MenuRules, FollowTheMark) {
  MenuContext c = NodeOf(kText);
  const std::string items = "PasteAsEachParent CutPart";
  EXPECT_EQ(Offered("PopupMenu1", c, items), "CutPart");
  c.marked = c.markIsAway = true;
  EXPECT_EQ(Offered("PopupMenu1", c, items), "");
  c.markIsAway = false;
  EXPECT_EQ(Offered("PopupMenu1", c, items), "CutPart");
  c.markIsSibling = true;
  EXPECT_EQ(Offered("PopupMenu1", c, items), items);
}

TEST(MenuRules, FollowTheText) {
  MenuContext c = NodeOf(kText);
  const std::string items = "Find FindTheStr ToTitle ComPaste2 ComActivateWithURL CopyToText2 OpenCompileLog";
  EXPECT_EQ(Offered("PopupMenu5", c, items), "ComPaste2 CopyToText2");
  c.memoText = "see https://example.org/ there";
  EXPECT_EQ(Offered("PopupMenu5", c, items), "Find ComPaste2 ComActivateWithURL CopyToText2");
  c.selection = "see";
  EXPECT_EQ(Offered("PopupMenu5", c, items), "Find FindTheStr ToTitle ComPaste2 CopyToText2");

  MenuContext result = NodeOf(kText);
  result.page = "ResultPanel";
  result.textPage = &ResultPanel();
  result.memoText = "> tool\ngenerated page & more.html";
  EXPECT_EQ(Offered("PopupMenu5", result, items), "Find ComActivateWithURL OpenCompileLog");
  EXPECT_EQ(FindItem("ComActivateWithURL")->Caption(), "page && more.html -> Web");

  EXPECT_EQ(Offered("PopupMenu5", c, "PopReadOnly"), "");  // which is about the source
  c.page = "SrcPanel";
  EXPECT_EQ(Offered("PopupMenu5", c, "PopReadOnly"), "PopReadOnly");
}

TEST(MenuRules, SayWhichFilesAreTaken) {
  const MenuContext c = NodeOf(kText);
  const bool all = option::ExtendLinkAll2, without = option::ExtendLinkWithoutTheSuffix2;
  option::ExtendLinkAll2 = false;
  option::ExtendLinkWithoutTheSuffix2 = true;
  Settings.suffixNotToExtendLink = "\\.exe";
  Offered("PopupMenu1", c, "PopExtractLinksFromWeb");
  EXPECT_TRUE(FindItem("PopExtractLinksFromWeb")->Caption().ends_with("(excluding \\.exe) -> tree(&L)"));
  Settings.suffixNotToExtendLink.clear();
  option::ExtendLinkWithoutTheSuffix2 = without;
  option::ExtendLinkAll2 = all;
}

TEST(MenuRules, PutThePageIntoLists) {
  Lists = {};
  MenuContext c;
  const std::string items = "CurrentFileToBookMark CurrentURLtoHome";
  EXPECT_EQ(Offered("PopupMenu8", c, items), "");
  c.url = "https://example.org/a";
  c.urlTitle = "Salt & pepper";
  EXPECT_EQ(Offered("PopupMenu8", c, items), items);
  EXPECT_TRUE(FindItem("CurrentFileToBookMark")->Caption().starts_with("Salt && pepper >> "));
  AddFavoriteURL(c.url, c.urlTitle);
  Offered("PopupMenu8", c, items);
  EXPECT_TRUE(FindItem("CurrentFileToBookMark")->Caption().starts_with("(Salt && pepper) >> "));
  Lists = {};
}

TEST(MenuLists, ShowTheFirstEntriesInThePopup) {
  Lists = {};
  for (const int i : {7, 6, 5, 4, 3, 2, 1}) {
    const std::string name = "Tree" + std::to_string(i) + (i == 6 ? ".txt" : ".pat");
    Lists.prevFiles.Add({.key = "/home/me/" + name, .title = i == 7 ? "* R&D" : ""});
  }
  const auto direct = [] {
    std::string captions;
    for (const MenuEntry& entry : MenuEntries(*FindPopup("PopupMenu2"))) {
      if (Contains(entry.caption, " Tree")) captions += entry.caption + ";";
    }
    return captions;
  };
  const auto submenu = [] {
    std::string captions;
    for (const MenuEntry& entry : MenuEntries(*FindItem("ExtendedPopupMenu2"))) captions += entry.caption + ";";
    return captions;
  };
  option::ShowTitleFirst = false;
  option::ShowFullPath = false;
  option::ShowListsOnPopup = true;
  EXPECT_EQ(direct(), "&1 Tree1.pat;2 Tree2.pat;3 Tree3.pat;4 Tree4.pat;5 Tree5.pat;");
  EXPECT_EQ(submenu(), "6 &Tree6.txt *;7 Tree7.pat (* &R&&D);");
  option::ShowListsOnPopup = false;
  EXPECT_EQ(direct(), "");
  EXPECT_TRUE(submenu().starts_with("1 &Tree1.pat;")) << submenu();
  option::ShowListsOnPopup = true;
  Lists = {};
}
