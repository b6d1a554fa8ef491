#include <gtest/gtest.h>

#include <algorithm>
#include <set>
#include <sstream>

#include "settings/command.h"
#include "settings/menu_model.h"

namespace {

std::string lastRun;

void NoteCommand(Command& command) {
  lastRun = command.item->name + ":" + command.variant + ":" + command.value + (command.shift ? "+shift" : "");
}
const CommandEntry noteCommand{"Test.NoteCommand", NoteCommand};

std::string Names(const std::set<std::string>& names) {
  std::ostringstream text;
  for (const std::string& each : names) text << "\n  " << each;
  return text.str();
}

}  // namespace

TEST(Commands, RunThroughTheirItem) {
  MenuItem item;
  item.name = "Sample";
  item.command = "Test.NoteCommand";
  item.variant = "loud";
  item.value = "7";
  EXPECT_TRUE(RunItem(item, false, true));
  EXPECT_EQ(lastRun, "Sample:loud:7+shift");
  EXPECT_TRUE(RunItem(item, false, false, "file.pat", 3));
  EXPECT_EQ(lastRun, "Sample:loud:file.pat");

  item.command = "Test.Missing";
  EXPECT_FALSE(RunItem(item, false, false));
}

TEST(Commands, AreRegisteredOnceAndReachable) {
  std::set<std::string> reachable, lost;
  for (const MenuItem& item : AllMenuItems()) reachable.insert(item.command);
  const std::vector<std::string> names = AllCommandNames();
  EXPECT_EQ(std::adjacent_find(names.begin(), names.end()), names.end()) << "two bodies under one name";
  for (const std::string& name : names) {
    if (!name.starts_with("Test.") && !reachable.contains(name)) lost.insert(name);
  }
  EXPECT_TRUE(lost.empty()) << "no menu item runs these:" << Names(lost);
}

TEST(Options, OfOneGroupExcludeEachOther) {
  const auto isOn = [](std::string_view name) { return FindItem(name)->Checked(); };
  for (const char* name : {"ShowTagOnly", "EditByDoubleClick", "CalcReal"}) *FindItem(name)->option = false;
  RunItem("ShowTagOnly");
  EXPECT_TRUE(isOn("ShowTagOnly"));
  RunItem("ShowTagOnly");
  EXPECT_FALSE(isOn("ShowTagOnly"));

  // A choice may end with none, a radio group never does.
  RunItem("EditByDoubleClick");
  RunItem("DispSrcByDoubleClick");
  EXPECT_FALSE(isOn("EditByDoubleClick"));
  RunItem("DispSrcByDoubleClick");
  EXPECT_FALSE(isOn("DispSrcByDoubleClick"));
  RunItem("CalcReal");
  RunItem("CalcReal");
  EXPECT_TRUE(isOn("CalcReal"));
  EXPECT_FALSE(isOn("CalcInteger"));
}

TEST(MenuData, IsSound) {
  ASSERT_EQ(TopMenus().size(), 8u);
  std::set<std::string> names;
  for (const MenuItem& item : AllMenuItems()) {
    if (item.IsSeparator()) {
      EXPECT_TRUE(item.parent && item.children.empty());
      continue;
    }
    EXPECT_TRUE(names.insert(item.name).second) << item.name << " stands twice";
    EXPECT_FALSE(item.japanese.empty() || item.english.empty()) << item.name;
    EXPECT_TRUE(item.children.empty() || item.command.empty()) << item.name << " opens and runs";
    EXPECT_TRUE(item.actsAs.empty() || FindItem(item.actsAs)) << item.name << " stands for " << item.actsAs;
    const auto shown = std::ranges::count_if(
        item.children, [](const MenuItem* child) { return !child->IsSeparator() && !child->hidden; });
    EXPECT_LE(shown, item.name == "ToolButtons" ? 40 : 26) << item.name << " is a wall of text";
  }
  for (const Option* each : AllOptions()) EXPECT_TRUE(names.contains(each->name)) << each->name << " has no item";
}

// A command that is spelled in another way in the menu would hide its item without a word.
TEST(MenuData, NamesCommandsThatExist) {
  const std::set<std::string> areNeverShown = {
      "DispArgArea",
      "DispIcon",
      "DispIconInPopupMenu",  // see settings/unread_options.inc
      "MenuSetDefaultVRMLForVRML",
      "SetDefaultToVisualize",  // set such options back
      "OpenExcelPad",
      "OpenWordPad",   // pages can't hold the windows of an office program
      "MergeOutline",  // merges what no command marks for it
  };
  std::set<std::string> lost;
  for (const MenuItem& item : AllMenuItems()) {
    if (item.actsAs.empty() && item.command != "none" && !item.command.empty() && !IsBuilt(item))
      lost.insert(item.name);
  }
  EXPECT_EQ(lost, areNeverShown) << Names(lost);
}
