// The text that a file holds, whatever character set it is in. Who writes one asks here whether it reads back the same.
#pragma once

#include <string>
#include <string_view>

// Outlines are our own. Elsewhere, what could be half-width kana is UTF-8 in sources, which bear no mark of it.
std::string TextOfFile(const std::string& file, std::string_view bytes);

// Neither a document of another program, as "a.pdf", nor an archive, a picture or a program.
bool HoldsText(std::string_view bytes);
bool IsTextFile(const std::string& file);
constexpr size_t kBeginning = 8192;
bool BeginsAsText(std::string_view bytes);  // for panels, which show a log also with a stray byte far below

// UTF-8 that would be read as something else gets its mark, where the readers of such a file expect one.
std::string WithMark(const std::string& file, std::string_view text, std::string bytes);
