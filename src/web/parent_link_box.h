// Asks which outline a document is a part of, and as what: "Main.pat 12 func".
#pragma once

#include <optional>
#include <string>
#include <string_view>

// The line with this role as its last word, in place of the one that it has; none: without.
std::string WithRole(std::string_view line, std::string_view role);

// Nothing when the user cancelled.
std::optional<std::string> AskForParent(const std::string& line);
