#include "web/desktop_command.h"

#include <glib.h>

#include "base/command_text.h"

std::vector<std::string> SplitDesktopCommand(const std::string& command) {
  char** words = nullptr;
  if (!g_shell_parse_argv(command.c_str(), nullptr, &words, nullptr)) return SplitCommand(command);
  std::vector<std::string> arguments;
  for (char** word = words; *word; ++word) arguments.emplace_back(*word);
  g_strfreev(words);
  return arguments;
}
