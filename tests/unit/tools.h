// Programs that only tests need. ./test tells at its end which ones were missing.
#pragma once

#include <iostream>
#include <string>

#include "platform/process.h"

inline bool IsInstalled(const std::string& program) {
  const bool isThere = FindProgram(program).has_value();
  if (!isThere) std::cout << program << " is not installed\n";
  return isThere;
}
