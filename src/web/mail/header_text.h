// Subjects and names in the headers of mails.
#pragma once

#include <string>
#include <string_view>

// A long text is divided into several encoded words, also within a character. Here each run of them becomes one.
std::string JoinEncodedWords(std::string_view header);
