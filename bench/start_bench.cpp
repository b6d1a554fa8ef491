#include <cstdio>
#include <cstdlib>

#include "goals.h"
#include "platform/files.h"

// From the shell to the end. Settings are there already, as on each day but the first.
static void Start(benchmark::State& state, const std::string& arguments, double goal) {
  setenv("XDG_CONFIG_HOME", TemporaryFolder().c_str(), 1);
  setenv("XDG_DATA_HOME", TemporaryFolder().c_str(), 1);
  const std::string command = ProgramPath() + " --start " + arguments;
  int kilobytes = 0;
  for (auto _ : state) {
    FILE* output = popen(command.c_str(), "r");
    if (std::fscanf(output, "%d", &kilobytes) != 1 || pclose(output) != 0) state.SkipWithError("didn't start");
  }
  state.counters["MB"] = kilobytes / 1024;
  SetGoal(state, goal);
}

static void StartWindow(benchmark::State& state) { Start(state, "", 90); }
BENCHMARK(StartWindow)->Unit(benchmark::kMillisecond);

static void WriteEmptySource(benchmark::State& state) {
  const std::string file = TemporaryFolder() + "/empty.pat";
  WriteFile(file, "root ()\r\n");
  Start(state, "/S " + file, 25);
}
BENCHMARK(WriteEmptySource)->Unit(benchmark::kMillisecond);
