// Keys and clicks as the whole program sees them.
#pragma once

#include "platform/control.h"

inline void (*beforeInput)() = nullptr;  // called before each key and click in one of the program's controls

void Click(const Control& control, Point place);  // what the left button does there
