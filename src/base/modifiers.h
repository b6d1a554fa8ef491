// The words before a declaration that say who may use it and of what kind it is: "public static final".
#pragma once

#include <string_view>

#include "base/languages.h"

bool IsAccessWord(std::string_view word, int language);
bool IsModifier(std::string_view word, int language);  // an access word, too
