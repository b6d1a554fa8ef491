// The desktop or the system ends the program, or its display goes away: it keeps the user's work first, and asks
// nothing.
#pragma once

#include <functional>

void WhenSessionEnds(std::function<void()> keepWork);
inline void (*beforeExit)(int status) = nullptr;  // of the libraries, too
