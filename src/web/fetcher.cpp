#include "web/fetcher.h"

#include <algorithm>
#include <thread>

#include "base/paths.h"
#include "base/text.h"
#include "base/text_fields.h"
#include "platform/files.h"

namespace {

using namespace std::chrono_literals;

constexpr auto kPause = 200ms;  // between two questions to one host
constexpr int kLongestRetry = 60;

// Large files are written at once, and hardly twice.
constexpr size_t kLargestPage = 4 << 20, kMostBytes = 256 << 20;

struct PageStore {
  std::map<std::string, FetchedPage> pages;  // by address, also what the server doesn't have
  size_t bytes = 0;
  int users = 0;
};
PageStore& Store() {
  static PageStore store;
  return store;
}

bool IsOwnMachine(std::string_view host) { return Contains(host, "//127.0.0.1") || Contains(host, "//localhost"); }

}  // namespace

void Fetcher::Wait(Clock::duration time) const {
  const auto end = Clock::now() + time;
  while (run_.Go() && Clock::now() < end)
    std::this_thread::sleep_for(std::min<Clock::duration>(end - Clock::now(), 50ms));
}

KeepsPages::KeepsPages() { ++Store().users; }
KeepsPages::~KeepsPages() {
  if (--Store().users == 0) Store() = {};
}

FetchedPage Fetcher::Get(const std::string& url, const FetchLimits& limits) {
  PageStore& store = Store();
  const std::string address(StripUrlFragment(url));
  if (const auto known = store.pages.find(address); known != store.pages.end()) return known->second;
  FetchedPage page = Ask(address, limits);
  if (run_.Go() && page.bytes.size() < kLargestPage && store.bytes < kMostBytes) {
    store.bytes += page.bytes.size();
    store.pages[address] = page;
  }
  return page;
}

FetchedPage Fetcher::Ask(const std::string& url, const FetchLimits& limits) {
  const std::string host(GetSiteRootUrl(url + "/"));
  const auto stop = [this] { return !run_.Go(); };
  if (const auto last = hosts_.find(host); last != hosts_.end() && !IsOwnMachine(host)) {
    Wait(last->second + kPause - Clock::now());
  }
  FetchedPage page = Fetch(url, stop, limits);
  if (!page.complete && (page.status == 429 || page.status == 503) && page.retrySeconds > 0 &&
      page.retrySeconds <= kLongestRetry) {
    Wait(std::chrono::seconds(page.retrySeconds));
    if (run_.Go()) page = Fetch(url, stop, limits);
  }
  hosts_[host] = Clock::now();
  return page;
}

SourceOfPage ReadSource(Fetcher& fetcher, const std::string& urlOrFile) {
  if (!IsUrl(urlOrFile)) {
    const auto bytes = ReadFile(urlOrFile);
    return bytes ? SourceOfPage{true, urlOrFile, DecodePage(*bytes)} : SourceOfPage{};
  }
  const FetchedPage page = fetcher.Get(urlOrFile);
  return page.complete ? SourceOfPage{true, page.address, DecodePage(page.bytes, page.charset)} : SourceOfPage{};
}
