// A scene as the text of an SVG file, with "\n" for its line breaks.
#pragma once

#include <string>

#include "diagram/scene.h"

std::string SvgText(const Scene& scene);
