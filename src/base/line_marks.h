// The word CRLF between blanks is a line break in texts that are stored in one line (kLineMark). Who writes it himself
// means the word: a tab stands behind it then, for a blank or for nothing.
#pragma once

#include <string>
#include <string_view>

std::string KeepLineMarkWords(std::string_view text);
std::string RestoreLineMarkWords(std::string text);
