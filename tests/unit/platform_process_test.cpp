#include <gtest/gtest.h>
#include <pwd.h>
#include <unistd.h>

#include <cstdlib>

#include "platform/process.h"

TEST(Process, GivesBothStreamsAndTheStatus) {
  const ProcessResult result = RunProcess({{"sh", "-c", "echo out; echo err >&2; pwd; exit 3"}, "/"});
  EXPECT_TRUE(result.started);
  EXPECT_EQ(result.output, "out\n/\n");
  EXPECT_EQ(result.errors, "err\n");
  EXPECT_EQ(result.status, 3);
  EXPECT_FALSE(RunProcess({{"no-such-program"}}).started);
}

TEST(Process, TakesLongInputWhileItAnswers) {
  const std::string text(5'000'000, 'x');
  const ProcessResult both = RunProcess({.arguments = {"tee", "/dev/stderr"}, .folder = "", .input = text});
  EXPECT_EQ(both.output, text);
  EXPECT_EQ(both.errors, text);
  EXPECT_EQ(RunProcess({.arguments = {"true"}, .folder = "", .input = text}).status, 0);
}

TEST(Process, IsStoppedWithEverythingItStarted) {
  // The second one doesn't hear the first request.
  for (const char* script : {"sleep 100 & sleep 100", "trap '' TERM; sleep 100 & while :; do sleep 1; done"}) {
    ProcessRun run{.arguments = {"sh", "-c", script}};
    run.shouldStop = [asked = 0]() mutable { return ++asked > 3; };
    const ProcessResult result = RunProcess(run);
    EXPECT_TRUE(result.stopped);
    EXPECT_GT(result.status, 128) << script;
  }
  // A program that leaves one behind has ended all the same.
  EXPECT_EQ(RunProcess({.arguments = {"sh", "-c", "sleep 3 & echo done"}}).output, "done\n");
}

TEST(Process, IsGivenNothingElseThatIsOpen) {
  const int open = dup(STDOUT_FILENO);
  EXPECT_EQ(RunProcess({{"test", "-e", "/proc/self/fd/" + std::to_string(open)}}).status, 1);
  close(open);
}

TEST(Process, EndsWhatPrintsWithoutEnd) {
  for (const char* script : {"yes", "yes >&2", "trap '' TERM; while :; do yes; done"}) {
    const ProcessResult result = RunProcess({.arguments = {"sh", "-c", script}});
    EXPECT_TRUE(result.stopped && result.printedTooMuch) << script;
    EXPECT_TRUE(result.output.empty() && result.errors.empty()) << script;
  }
}

TEST(Process, IsOnlyNotedInAScenario) {
  Started().list.clear();
  EXPECT_TRUE(StartAnotherCopy({"/V", "a b.pat"}));
  EXPECT_TRUE(OpenWithDesktop("page.html"));
  EXPECT_EQ(Started().list, (std::vector<std::vector<std::string>>{{"qz", "/V", "a b.pat"}, {"page.html"}}));
  Started().list.clear();
}

TEST(Process, KnowsTheHomeOfItsUserWithoutTheVariable) {
  const std::string before = std::getenv("HOME") ? std::getenv("HOME") : "/";
  unsetenv("HOME");
  PrepareProcess();
  EXPECT_STREQ(std::getenv("HOME"), getpwuid(getuid())->pw_dir);
  setenv("HOME", before.c_str(), 1);
}
