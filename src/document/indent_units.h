// How far a level is indented in each language.
#pragma once

#include <string>

void SetIndentOf(int language, const std::string& indent);  // families share theirs
