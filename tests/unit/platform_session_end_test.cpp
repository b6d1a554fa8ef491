#include "platform/session_end.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <thread>

#include "platform/files.h"
#include "platform/process.h"
#include "platform/toolkit.h"

// In a process of its own, on a screen that is taken from it while it waits for another one.
TEST(SessionEnd, KeepsTheWorkWhenTheScreenGoesAway) {
  if (const char* kept = std::getenv("QZ_KEPT")) {
    ASSERT_TRUE(HasScreen());
    WhenSessionEnds([kept] { AppendToFile(kept, "kept;"); });
    constexpr const char* kAwaited = R"(trap 'echo ended >> "$0"; exit' TERM
sleep 10 &
: > "$0.begun"
wait)";
    const auto isAwaited = [file = std::string(kept)] {
      if (FileExists(file + ".begun")) RenameFile(file + ".begun", file + ".ready");
      return false;
    };
    ui::Post([=] {
      std::thread([=] { RunProcess({.arguments = {"sh", "-c", kAwaited, kept}, .shouldStop = isAwaited}); }).detach();
    });
    RunEventLoop();
    return;
  }
  if (!FindProgram("Xvfb")) GTEST_SKIP() << "Xvfb is not installed";
  constexpr const char* kScript = R"(mkfifo "$1"
Xvfb -displayfd 3 -noreset -screen 0 400x300x24 3> "$1" &
screen=$!
read -r number < "$1" || exit 9
env -u GTEST_TOTAL_SHARDS -u GTEST_SHARD_INDEX DISPLAY=:$number QT_QPA_PLATFORM=xcb QZ_KEPT="$2" "$3" --gtest_filter="$4" &
program=$!
until [ -e "$2.ready" ]; do kill -0 $program || exit 8; sleep 0.05; done
kill -9 $screen
wait $program
status=$?
for tenth in $(seq 50); do grep -q ended "$2" && break; sleep 0.1; done
exit $status)";
  const std::string folder = TemporaryFolder(), kept = folder + "/kept";
  const ProcessResult run = RunProcess({{"sh", "-c", kScript, "sh", folder + "/display", kept, ProgramPath(),
                                         "SessionEnd.KeepsTheWorkWhenTheScreenGoesAway"}});
  EXPECT_EQ(run.status, EXIT_FAILURE) << run.output << run.errors;
  EXPECT_EQ(ReadFile(kept), "kept;ended\n");
}
