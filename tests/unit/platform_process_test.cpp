#include <gtest/gtest.h>

#include "platform/files.h"
#include "platform/process.h"

TEST(Process, GivesBothStreamsAndTheStatus) {
  const ProcessResult result = RunProcess({{"sh", "-c", "echo out; echo err >&2; pwd; exit 3"}, "/"});
  EXPECT_TRUE(result.started);
  EXPECT_EQ(result.output, "out\nerr\n/\n");
  EXPECT_EQ(result.status, 3);
  EXPECT_FALSE(RunProcess({{"no-such-program"}}).started);
}

TEST(Process, TakesLongInputWhileItAnswers) {
  const std::string text(3'000'000, 'x');
  EXPECT_EQ(RunProcess({.arguments = {"cat"}, .folder = "", .input = text}).output, text);
  EXPECT_EQ(RunProcess({.arguments = {"true"}, .folder = "", .input = text}).status, 0);
}

TEST(Process, IsStoppedWithEverythingItStarted) {
  ProcessRun run{.arguments = {"sh", "-c", "echo begun; sleep 100 & sleep 100"}};
  bool begun = false;
  run.onOutput = [&](std::string_view) { begun = true; };
  run.shouldStop = [&] { return begun; };
  EXPECT_EQ(RunProcess(run).status, 128 + 9);
  // A program that leaves one behind has ended all the same.
  EXPECT_EQ(RunProcess({.arguments = {"sh", "-c", "sleep 3 & echo done"}}).output, "done\n");
}

TEST(Process, IsOnlyNotedInAScenario) {
  Started().list.clear();
  EXPECT_TRUE(StartAnotherCopy({"/V", "a b.pat"}));
  EXPECT_TRUE(OpenWithDesktop("page.html"));
  EXPECT_EQ(Started().list, (std::vector<std::vector<std::string>>{{"qz", "/V", "a b.pat"}, {"page.html"}}));
  Started().list.clear();
}
