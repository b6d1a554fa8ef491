#include <gtest/gtest.h>

#include <utility>

#include "outline/document.h"
#include "platform/dialogs.h"
#include "settings/command.h"
#include "settings/key_assignment.h"
#include "settings/lists.h"
#include "settings/menu_model.h"
#include "settings/option.h"
#include "settings/prompts.h"
#include "settings/settings.h"
#include "settings/settings_store.h"
#include "settings/tool_paths.h"

namespace {

struct SettingItems : testing::Test {
  void SetUp() override {
    LoadSettings();
    Script().on = true;
  }
  void TearDown() override {
    Script() = {};
    LoadSettings();
  }
  static std::string CaptionOf(const char* item) {
    const MenuItem* menu = FindItem(item);
    while (menu->parent) menu = menu->parent;
    PrepareMenu(*menu);
    return FindItem(item)->Caption();
  }
};

}  // namespace

TEST_F(SettingItems, AtMostOneOfAGroup) {
  RunItem("EditByDoubleClick");
  RunItem("DispSrcByDoubleClick");
  EXPECT_TRUE(option::DispSrcByDoubleClick);
  EXPECT_FALSE(option::EditByDoubleClick || option::EditCommentByDoubleClick);
  RunItem("DispSrcByDoubleClick");
  EXPECT_FALSE(option::DispSrcByDoubleClick);
  RunItem("GenInnerLinkTwoMoreLevel");
  RunItem("GenInnerLinkTwoMoreLevel");
  EXPECT_TRUE(option::unread::GenInnerLinkTwoMoreLevel);
  EXPECT_FALSE(option::unread::GenInnerLinkOneMoreLevel);
}

TEST_F(SettingItems, PromptsSetTheirValueAndShowIt) {
  Script().answers = {"http://s/?a=1&q=", "htm", "08", "60"};
  RunItem("MenuSetServerURLForSearch");
  EXPECT_EQ(Lists.serverURLForSearchs.entries.size(), 2u);
  EXPECT_EQ(CaptionOf("MenuSetServerURLForSearch"), "Search engine(http://s/?a=1&&q=)(&1)...");
  RunItem("SetSuffixToLink");
  EXPECT_EQ(Settings.suffixToLink, ".htm");
  EXPECT_TRUE(option::GenLinkOfFileWithSuffixInDir);
  EXPECT_EQ(CaptionOf("GenLinkOfFileWithSuffixInDir"), "including suffix(.htm)(&I)");
  RunItem("SetLineLength");
  EXPECT_EQ(Settings.lineLength, 80);
  RunItem("SetLineLength");
  EXPECT_EQ(Settings.lineLength, 60);
  RunItem("MenuSetAuthor");  // cancelled
  EXPECT_FALSE(Lists.authors.Current().empty());

  std::string shown;
  ShowSettingPagesWith([&](const std::string& url) { shown = url; });
  Lists.serverURLForSearchs.SetCurrent("http://s/?q=|&hl=ja");
  RunItem("MenuSetServerURLForSearch", false, true);
  EXPECT_EQ(shown, "http://s/?q=&hl=ja");
  ShowSettingPagesWith({});
}

TEST_F(SettingItems, ToolsAreChosenClearedAndNamed) {
  ToolPath("Java") = ToolPath("Javac") = "";
  Script().answers = {"/opt/jdk/bin/javac"};
  RunItem("MenuSetJavac");
  EXPECT_EQ(ToolPath("Java"), "/opt/jdk/bin/java");
  EXPECT_EQ(CaptionOf("MenuSetJava"), "Java interpreter(java)(/opt/jdk/bin/java *)(&J)...");
  RunItem("MenuSetJava", true, false);
  EXPECT_EQ(CaptionOf("MenuSetJava"), "Java interpreter(java)(not set)(&J)...");
}

TEST_F(SettingItems, ACommandWithoutKeyLosesItsOldOneInTheMenus) {
  const MenuItem* item = FindItem("AddTrunk");
  ASSERT_TRUE(item);
  EXPECT_EQ(item->key, "Ctrl+A");
  AssignKey(KeyScope::Tree, 0, {KeyKind::Ctrl, 1});
  ApplyKeyAssignments();
  EXPECT_EQ(item->key, "");
  SaveSettings();
  LoadSettings();
  EXPECT_EQ(item->key, "");
  ResetKeyAssignmentsToDefaults();
  SaveSettings();
}

namespace {
std::string ran;
const CommandEntry noteItem{"Test.NoteItem", [](Command& command) { ran += command.item->name + " "; }};
}  // namespace

TEST_F(SettingItems, AKeyMeansWhatTheFocusedControlSays) {
  const char* const items[] = {"AddTrunk", "ComItemLeft", "UpKey", "MenuClass1"};
  std::vector<std::string> commands;
  for (const char* each : items) commands.push_back(std::exchange(FindItem(each)->command, "Test.NoteItem"));
  ran.clear();
  Tree& tree = MainDocument().tree;
  EXPECT_FALSE(DispatchKey({"Ctrl+A"}, "TreeView1"));  // nothing stands beside the root
  tree.Select(tree.Insert(Place::LastChild, tree.Root(), "node ()"));
  EXPECT_TRUE(DispatchKey({"Ctrl+A"}, "TreeView1"));
  EXPECT_TRUE(DispatchKey({"Ctrl+A"}, "Memo1"));
  EXPECT_TRUE(DispatchKey({"Ctrl+P"}, "TreeView3"));  // hidden
  EXPECT_TRUE(DispatchKey({"F7"}, "Memo1"));          // from the menu bar
  EXPECT_FALSE(DispatchKey({"Ctrl+A"}, "Edit5"));     // edits its own text
  EXPECT_FALSE(DispatchKey({"F4"}, "TreeView1"));
  EXPECT_EQ(ran, "AddTrunk ComItemLeft UpKey MenuClass1 ");
  tree.Clear();
  for (size_t i = 0; i < commands.size(); ++i) FindItem(items[i])->command = commands[i];
}
