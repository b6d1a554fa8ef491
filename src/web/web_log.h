// The way from page to page, kept in an outline: each page hangs below the one that led to it.
#pragma once

#include <string>
#include <string_view>

struct LoggedPage {
  std::string url, title;
};
void AppendWebLog(const LoggedPage& from, const LoggedPage& to);

// The log with this step in it; unchanged when it has it.
std::string WithStep(std::string_view log, const LoggedPage& from, const LoggedPage& to);
