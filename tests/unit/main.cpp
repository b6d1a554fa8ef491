#include <gtest/gtest.h>

#include <cstdlib>

#include "platform/files.h"

int main(int argc, char** argv) {
  testing::InitGoogleTest(&argc, argv);
  // No test reads or writes the settings of the user who runs it.
  setenv("XDG_CONFIG_HOME", (TemporaryFolder() + "/config").c_str(), 1);
  setenv("XDG_DATA_HOME", (TemporaryFolder() + "/data").c_str(), 1);
  return RUN_ALL_TESTS();
}

// Stand in until the command registry has come; its own ones win.
#include "settings/command.h"
__attribute__((weak)) CommandEntry::CommandEntry(std::string_view, CommandBody) {}
__attribute__((weak)) void BeforeEachCommand(std::function<void(const Command&)>) {}
__attribute__((weak)) void AfterEachCommand(std::function<void(const Command&)>) {}
