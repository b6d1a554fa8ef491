#include <cstdio>

#include "goals.h"
#include "platform/files.h"

// From the shell to the end. Settings are there already, as on each day but the first.
static void Start(benchmark::State& state, const std::string& arguments, double goal) {
  const std::string command = ProgramPath() + " --start " + arguments;
  int kilobytes = 0;
  double queued = 0;
  WithGoal row(state, goal);
  for (auto _ : row) {
    const double before = TimeInQueue();
    FILE* output = popen(command.c_str(), "r");
    const bool isRead = std::fscanf(output, "%d kB %lf", &kilobytes, &queued) == 2;
    if (pclose(output) != 0 || !isRead) state.SkipWithError("didn't start");
    row.Exclude(queued - (TimeInQueue() - before));  // both can wait at the same moment
  }
  state.counters["MB"] = kilobytes / 1024;
}

static void StartWindow(benchmark::State& state) { Start(state, "", 90); }
BENCHMARK(StartWindow)->Unit(benchmark::kMillisecond);

static void WriteEmptySource(benchmark::State& state) {
  const std::string file = TemporaryFolder() + "/empty.pat";
  WriteFile(file, "root ()\r\n");
  Start(state, "/S " + file, 25);
}
BENCHMARK(WriteEmptySource)->Unit(benchmark::kMillisecond);
