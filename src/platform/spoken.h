// What screen readers are told.
#pragma once

#include <string_view>

#include "platform/control.h"

// Names a control that shows no words of its own. The fields of a dialog are named by the labels before them.
void SetSpokenName(Control& control, std::string_view name);
