// Work beside the main thread: it gets copies, reports through ui::Call, and is joined.
#pragma once

#include <atomic>
#include <functional>
#include <memory>
#include <string_view>

class WorkerRun {
 public:
  // On the worker; false: stop.
  bool Go() const { return !stop_; }
  void Stop() { stop_ = true; }

  // Shows the abort box with this caption, runs the work and comes back when it has ended. True: not aborted.
  static bool WithAbortBox(std::string_view caption, const std::function<void(WorkerRun&)>& work);
  // Runs beside the program; the end of the program stops and joins it.
  static void InBackground(std::function<void(WorkerRun&)> work);
  // Nothing in the background, no event waiting: a scenario's command has ended.
  static bool AllIdle();
  static void StopAll();

 private:
  std::atomic<bool> stop_ = false;
};
