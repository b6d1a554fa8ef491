#pragma once

#include "diagram/scene.h"

// Where there is much to see, long lines are faint behind what they cross.
void PaintScene(Painter& painter, const Scene& scene, Colour background, bool crowded);
