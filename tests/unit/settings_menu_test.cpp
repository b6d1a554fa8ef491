#include <gtest/gtest.h>

#include "settings/command.h"
#include "settings/menu_model.h"

namespace {

std::string lastRun;

void NoteCommand(Command& command) {
  lastRun = command.name + ":" + command.variant + ":" + command.value + (command.shift ? "+shift" : "");
}
const CommandEntry noteCommand{"Test.NoteCommand", NoteCommand};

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
