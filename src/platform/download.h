// Fetching a page or file from the network. Waits for it: long lists of addresses belong on a worker.
#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>

std::string DownloadsFolder();  // the user's own

struct FetchLimits {
  int64_t bytes = 16 << 20;  // of a page that becomes text
  int quietSeconds = 15;     // without anything coming
  int seconds = 120;         // in all
};
inline constexpr FetchLimits kFileLimits{.bytes = int64_t{512} << 20, .seconds = 3600};

struct FetchedPage {
  bool complete = false;  // the server has it, and all of it came
  int status = 0;         // 0: no answer
  std::string address;    // behind all redirections
  std::string type;       // "text/html"
  std::string charset;    // as the server says; often empty
  std::string bytes;
  int retrySeconds = 0;  // the server asks to come back then
};
// Only from the web: http and https.
FetchedPage Fetch(std::string_view url, const std::function<bool()>& shouldStop = {}, const FetchLimits& limits = {});

// The bytes; nothing when the server has none, when it takes too long, or when it shall stop.
std::optional<std::string> Download(std::string_view url, const std::function<bool()>& shouldStop = {});

// The text of a page in whatever code it comes.
std::optional<std::string> FetchUrlText(std::string_view url, const std::function<bool()>& shouldStop = {});
