// Work beside the main thread: it gets copies, reports through ui::Call, and is joined.
#pragma once

#include <atomic>
#include <functional>
#include <string_view>

class WorkerRun {
 public:
  // On the worker; false: stop.
  bool Go() const { return !stop_; }
  void Stop() { stop_ = true; }

  // Runs the work and comes back when it has ended; meanwhile the user can do nothing but stop it, in the abort box
  // that names it. The box appears at once, or when the work lasts longer than the user has patience. True: not
  // aborted.
  static bool WithAbortBox(std::string_view what, const std::function<void(WorkerRun&)>& work,
                           int patienceInMilliseconds = 0);
  // Runs beside the program; the end of the program stops and joins it.
  static void InBackground(std::function<void(WorkerRun&)> work);
  // Nothing in the background, no event waiting: a scenario's command has ended.
  static bool AllIdle();
  static void StopAll();

 private:
  std::atomic<bool> stop_ = false;
};
