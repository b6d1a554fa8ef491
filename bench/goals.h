// Rows with a time that a person may wait for. The program ends with an error when one takes longer.
//
//   for (auto _ : WithGoal(state, 250)) ...   // milliseconds
//
// The best round counts, without the moments in which other programs held the processor: "best" is what a machine takes
// that has nothing else to do.
#pragma once

#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <fstream>
#include <string>

constexpr double kNoGoal = 0;

// Milliseconds in which this thread could have run and had to wait for a processor.
inline double TimeInQueue() {
  std::ifstream facts("/proc/thread-self/schedstat");
  double running = 0, waiting = 0;
  facts >> running >> waiting;
  return waiting / 1e6;
}

class WithGoal {
 public:
  WithGoal(benchmark::State& state, double milliseconds) : state_(state), goal_(milliseconds) {}
  ~WithGoal() {
    if (goal_ == kNoGoal) return;
    state_.counters["goal"] = goal_;
    state_.counters["best"] = best_;
  }
  WithGoal(const WithGoal&) = delete;
  void Exclude(double milliseconds) { start_ += milliseconds; }  // another process had to wait

  struct Iterator {
    WithGoal& row;
    benchmark::State::StateIterator at;
    auto operator*() const {
      row.start_ = Clock();  // a wait between the two looks makes a round longer, never shorter
      row.start_ -= TimeInQueue();
      return *at;
    }
    void operator++() {
      const double waited = TimeInQueue();
      row.best_ = std::min(row.best_, Clock() - waited - row.start_);
      ++at;
    }
    bool operator!=(const Iterator& end) const { return at != end.at; }
  };
  Iterator begin() { return {*this, state_.begin()}; }
  Iterator end() { return {*this, state_.end()}; }

 private:
  static double Clock() {
    const std::chrono::duration<double, std::milli> time = std::chrono::steady_clock::now().time_since_epoch();
    return time.count();
  }

  benchmark::State& state_;
  double goal_;
  double start_ = 0, best_ = 1e9;
};

class GoalReporter : public benchmark::ConsoleReporter {
 public:
  void ReportRuns(const std::vector<Run>& runs) override {
    ConsoleReporter::ReportRuns(runs);
    for (const Run& run : runs) {
      const auto goal = run.counters.find("goal");
      const bool isSlow = !takesAnyTime && goal != run.counters.end() && run.counters.at("best") > goal->second;
      if (isSlow || run.error_occurred) missed.push_back(run.benchmark_name());
    }
  }
  bool takesAnyTime = false;  // where it only has to work
  std::vector<std::string> missed;
};
