// The outside programs that the user chose: compilers, interpreters, viewers, an editor.
#pragma once

#include <string>
#include <string_view>

#include "settings/shared_files.h"

std::string& ToolPath(std::string_view tool);  // "Javac", as its key in the settings file; empty while it is not set
inline bool HasTool(std::string_view tool) { return !ToolPath(tool).empty(); }
// The tool at the start of a command: a program, or one with options as it was typed.
std::string ToolCommand(std::string_view tool);
bool StartTool(std::string_view tool, const std::string& file);  // an editor or viewer, beside the program

void LoadToolPaths(const IniFile& file);
Values ToolPathsToStore();
std::string JavaDocFolder(std::string_view document);  // where javadoc writes its pages
