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
