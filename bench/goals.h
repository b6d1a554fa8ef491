// Rows with a time that a person may wait for. The program ends with an error when one takes longer.
#pragma once

#include <benchmark/benchmark.h>

inline void SetGoal(benchmark::State& state, double milliseconds) { state.counters["goal"] = milliseconds; }

class GoalReporter : public benchmark::ConsoleReporter {
 public:
  void ReportRuns(const std::vector<Run>& runs) override {
    ConsoleReporter::ReportRuns(runs);
    for (const Run& run : runs) {
      const auto goal = run.counters.find("goal");
      if (goal != run.counters.end() && run.GetAdjustedRealTime() > goal->second)
        missed.push_back(run.benchmark_name());
    }
  }
  std::vector<std::string> missed;
};
