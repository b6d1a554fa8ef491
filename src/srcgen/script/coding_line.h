// "# -*- coding: shift_jis -*-", which Python and Ruby look for at the top of a file alone.
#pragma once

#include "srcgen/run.h"

// Moves it from among the comments that the source begins with to the first line, or behind "#!".
void MoveCodingLineUp(GenerationRun& run);
