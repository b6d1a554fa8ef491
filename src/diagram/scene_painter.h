#pragma once

#include "diagram/scene.h"

void PaintScene(Painter& painter, const Scene& scene);
