// The time and the user, as a scenario may set them.
#pragma once

#include <cstdint>
#include <string>

#include "base/dates.h"

DateTime Now();
DateTime LocalTime(int64_t seconds);  // since 1970
void SetClock(const DateTime& time);  // stands still from then on

std::string UserName();
