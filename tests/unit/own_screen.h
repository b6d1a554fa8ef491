// A test that needs a screen runs in a process of its own, on one of its own.
#pragma once

#include <gtest/gtest.h>

#include <cstdlib>

#include "platform/files.h"
#include "platform/process.h"

// False there. Else the test has run there, and this one is done.
inline bool HasRunOnOwnScreen(const std::string& test) {
  if (std::getenv("QZ_OWN_SCREEN")) return false;
  // The screen's number is complete with its line, and the screen must outlast whoever looks at it first.
  constexpr const char* kScript = R"(mkfifo "$1"
Xvfb -displayfd 3 -noreset -screen 0 400x300x24 3> "$1" &
read -r number < "$1" || exit 9
env -u GTEST_TOTAL_SHARDS -u GTEST_SHARD_INDEX DISPLAY=:$number QT_QPA_PLATFORM=xcb QZ_OWN_SCREEN=1 "$2" --gtest_filter="$3"
status=$?
kill $!
exit $status)";
  const ProcessResult run =
      RunProcess({{"sh", "-c", kScript, "sh", TemporaryFolder() + "/" + test, ProgramPath(), test}});
  EXPECT_EQ(run.status, 0) << run.output;
  return true;
}
