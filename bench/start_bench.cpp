#include <benchmark/benchmark.h>

#include "app/application.h"
#include "platform/files.h"
#include "platform/window.h"

// Up to the window that waits for its user, with menus and settings. Once: a second start finds everything in memory.
static void StartProgram(benchmark::State& state) {
  setenv("XDG_CONFIG_HOME", TemporaryFolder().c_str(), 1);
  char name[] = "qz";
  char* arguments[] = {name, nullptr};
  WhenStarted([] { ui::Post([] { QuitEventLoop(); }); });
  for (auto _ : state) RunApplication(1, arguments);
}
BENCHMARK(StartProgram)->Iterations(1)->Unit(benchmark::kMillisecond);
