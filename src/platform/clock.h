// The time and the user, as a scenario may set them.
#pragma once

#include <string>

#include "base/dates.h"

DateTime Now();
void SetClock(const DateTime& time);  // stands still from then on

std::string UserName();
bool UserIsInJapan();  // the country of the locale; "C" has none
