#include "platform/worker.h"

#include <gtest/gtest.h>

#include "platform/dialogs.h"
#include "platform/window.h"

namespace {

struct WorkerTest : testing::Test {
  WorkerTest() { Script().on = true; }
  ~WorkerTest() override { Script() = {}; }
};

void RunUntilIdle() {
  while (!WorkerRun::AllIdle()) ProcessEvents();
}

}  // namespace

TEST_F(WorkerTest, ReportsOnTheMainThreadAndCanBeStopped) {
  int reports = 0;
  EXPECT_TRUE(WorkerRun::WithAbortBox("Search", [&](WorkerRun&) {
    EXPECT_FALSE(ui::OnMainThread());
    for (int i = 0; i < 100; ++i) EXPECT_TRUE(ui::Call([&] { reports += ui::OnMainThread(); }));
  }));
  EXPECT_EQ(reports, 100);

  EXPECT_FALSE(WorkerRun::WithAbortBox("Search", [&](WorkerRun& run) {
    ui::Call([&] { run.Stop(); });
    EXPECT_FALSE(run.Go());
    EXPECT_FALSE(ui::Call([&] { ++reports; })) << "a stopped run reports nothing more";
  }));
  EXPECT_EQ(reports, 100);
}

TEST_F(WorkerTest, TheEndOfTheProgramWaitsForNobodyWhoWaitsForIt) {
  std::atomic<int> ended = 0;
  for (int i = 0; i < 4; ++i) {
    WorkerRun::InBackground([&](WorkerRun& run) {
      while (run.Go()) ui::Call([] {});
      ++ended;
    });
  }
  ui::Post([&] { EXPECT_FALSE(WorkerRun::AllIdle()); });
  for (int i = 0; i < 20; ++i) ProcessEvents();
  WorkerRun::StopAll();
  EXPECT_EQ(ended, 4);

  bool done = false;
  WorkerRun::InBackground([&](WorkerRun&) { ui::Call([&] { done = true; }); });
  RunUntilIdle();
  EXPECT_TRUE(done);
}
