// The one way in which a setting changes, by a click, a preset or a command that brings it along: the others of its
// group go off, and whoever shows or follows the setting hears of it.
#pragma once

#include <functional>

#include "settings/option.h"

void SwitchOption(Option& option, bool on);
void AfterSwitching(std::function<void(const Option&)> function);
