// Files that were dropped on the main window.
#pragma once

#include <string>
#include <vector>

#include "platform/control.h"

void HandleDroppedFiles(const std::vector<std::string>& dropped, Point point);
