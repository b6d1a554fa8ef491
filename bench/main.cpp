#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <iostream>

#include "app/application.h"
#include "app/main_window.h"
#include "goals.h"
#include "platform/files.h"
#include "platform/toolkit.h"
#include "platform/worker.h"

// The program in a process of its own, up to the moment when it waits for its user (start_bench.cpp).
static int StartOnly(int argc, char** argv) {
  WhenStarted([] { ui::Post([] { QuitEventLoop(); }); });
  const int status = RunApplication(argc, argv);
  std::ifstream facts("/proc/self/status");
  for (std::string line; std::getline(facts, line);) {
    if (line.starts_with("VmHWM:")) std::puts(line.c_str() + 6);
  }
  std::printf("%f\n", TimeInQueue());
  return status;
}

int main(int argc, char** argv) {
  if (argc > 1 && std::string(argv[1]) == "--start") return StartOnly(argc - 1, argv + 1);
  // Settings and copies of their own.
  for (const char* folder : {"XDG_CONFIG_HOME", "XDG_DATA_HOME"}) setenv(folder, TemporaryFolder().c_str(), 1);
  benchmark::Initialize(&argc, argv);
  GoalReporter reporter;
  reporter.takesAnyTime = argc > 1 && std::string(argv[1]) == "--any-time";
  InitToolkit(argc, argv);
  benchmark::RunSpecifiedBenchmarks(&reporter);
  WorkerRun::StopAll();
  DestroyMainWindow();  // before the toolkit
  for (const std::string& name : reporter.missed) std::cerr << name << " misses its goal\n";
  return reporter.missed.empty() ? 0 : 1;
}
