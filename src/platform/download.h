// Fetching a page or file from the network. Waits for it: long lists of addresses belong on a worker.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>

// The bytes; nothing when the server has none, when it takes too long, or when it shall stop.
std::optional<std::string> Download(std::string_view url, const std::function<bool()>& shouldStop = {});

// The text of a page in whatever code it comes.
std::optional<std::string> FetchUrlText(std::string_view url, const std::function<bool()>& shouldStop = {});
