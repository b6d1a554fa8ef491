// Pages fetched one after the other for one run of a command, on a worker: politely, and each address once.
#pragma once

#include <chrono>
#include <map>
#include <string>

#include "base/html_source.h"
#include "platform/download.h"
#include "platform/worker.h"

// While one lives, pages that were fetched stay at hand, also for the next run of a longer work.
class KeepsPages {
 public:
  KeepsPages();
  ~KeepsPages();
  KeepsPages(const KeepsPages&) = delete;
};

class Fetcher {
 public:
  explicit Fetcher(const WorkerRun& run) : run_(run) {}

  FetchedPage Get(const std::string& url, const FetchLimits& limits = {});

 private:
  using Clock = std::chrono::steady_clock;
  void Wait(Clock::duration time) const;
  FetchedPage Ask(const std::string& url, const FetchLimits& limits);

  const WorkerRun& run_;
  const KeepsPages keep_;
  std::map<std::string, Clock::time_point> hosts_;  // when each was asked last
};

// A page or local file as its source. Links in it are meant from its address on.
struct SourceOfPage {
  bool found = false;
  std::string address;
  PageSource source;
};
SourceOfPage ReadSource(Fetcher& fetcher, const std::string& urlOrFile);
