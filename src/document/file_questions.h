// What file dialogs and questions about files have in common.
#pragma once

#include <string>

bool ConfirmOverwrite(const std::string& file);  // true, unasked, for one that does not exist
std::string GetPatFileFilter(bool allFirst = false);
