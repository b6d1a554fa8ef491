// Commands as desktops write and read them: both kinds of quotes, and backslashes before single characters.
#pragma once

#include <string>
#include <vector>

std::vector<std::string> SplitDesktopCommand(const std::string& command);
