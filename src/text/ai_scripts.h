#pragma once

#include <string>
#include <string_view>

// Asks and runs the script "AI" or "AI2" in the first language that has one. A question with a "|" waits there for
// more.
void RunAIScript(const std::string& name, std::string_view question);
