#include "platform/clock.h"

#include <pwd.h>
#include <unistd.h>

#include <cstdlib>
#include <ctime>
#include <optional>

namespace {
std::optional<DateTime> standing;
}

DateTime Now() { return standing ? *standing : LocalTime(std::time(nullptr)); }

DateTime LocalTime(int64_t seconds) {
  const std::time_t now = seconds;
  std::tm local = {};
  localtime_r(&now, &local);
  return {local.tm_year + 1900, local.tm_mon + 1, local.tm_mday, local.tm_hour, local.tm_min, local.tm_sec};
}

void SetClock(const DateTime& time) { standing = time; }

std::string UserName() {
  for (const char* variable : {"LOGNAME", "USER"}) {
    if (const char* name = getenv(variable); name && *name) return name;
  }
  const passwd* user = getpwuid(getuid());
  return user ? user->pw_name : "";
}
