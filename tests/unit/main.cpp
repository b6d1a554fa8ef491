#include <gtest/gtest.h>

#include <cstdlib>

#include "platform/files.h"
#include "platform/process.h"

int main(int argc, char** argv) {
  testing::InitGoogleTest(&argc, argv);
  // Another copy of the program would be another run of the tests.
  if (argc > 1) return 2;
  Started().noteOnly = true;
  // No test reads or writes the settings of the user who runs it.
  setenv("XDG_CONFIG_HOME", (TemporaryFolder() + "/config").c_str(), 1);
  setenv("XDG_DATA_HOME", (TemporaryFolder() + "/data").c_str(), 1);
  return RUN_ALL_TESTS();
}
