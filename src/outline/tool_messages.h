// Messages of compilers and other tools: the source line or the file that one of them names.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

struct MessagePlace {
  int line = 0;
  std::string file;  // as the message has it, with the words before it: it may have blanks; empty: it names none
};
// From the caret's line on, beginning again at the first one; nothing when no message names a line.
std::optional<MessagePlace> ParseErrorLine(const std::vector<std::string>& lines, size_t caretLine, int language);

// "generated page.html" names the file that a tool wrote; empty without such a message.
std::string GeneratedFileIn(std::string_view messages);
