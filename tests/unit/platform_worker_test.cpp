#include "platform/worker.h"

#include <gtest/gtest.h>

#include <QApplication>
#include <QKeyEvent>
#include <QWidget>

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

TEST_F(WorkerTest, IsNotStoppedByWhoTypesOnWhenItsBoxComesUp) {
  Script() = {};
  const auto press = [](Qt::Key key, Qt::KeyboardModifiers modifiers, const char* text) {
    QWidget* const box = QApplication::activeModalWidget();
    for (const auto type : {QEvent::KeyPress, QEvent::KeyRelease}) {
      QKeyEvent event(type, key, modifiers, text);
      if (box && box->focusWidget()) QApplication::sendEvent(box->focusWidget(), &event);
    }
    return box != nullptr;
  };
  for (const int patience : {0, 1}) {
    const bool hasEnded = WorkerRun::WithAbortBox(
        "make",
        [&](WorkerRun& run) {
          for (bool isShown = false; !isShown;) ui::Call([&] { isShown = press(Qt::Key_Space, Qt::NoModifier, " "); });
          for (int i = 0; i < 3; ++i) ui::Call([] {});
        },
        patience);
    EXPECT_EQ(hasEnded, patience > 0);
  }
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
