// Generated texts on their way to disk: in a character set that holds them, whole or not at all.
#pragma once

#include <string>
#include <string_view>

#include "outline/document.h"

// What the document's "_charset" node or the text itself names, else UTF-8 where its readers expect that, else that of
// the file whose place it takes: a page in Shift_JIS reads its scripts in that, too, but no compiler here its sources.
// Else what the user's system uses.
std::string CharsetOf(const Document& document, std::string_view text, const std::string& file = {});

// Says that it is UTF-8 where it declares another character set.
std::string DeclaringUtf8(std::string text, int language);

// A text that was typed or copied, for a new file of its own.
std::string BytesOfText(const std::string& file, std::string_view text);

// A source in the character set that it wants.
std::string BytesOfSource(const Document& document, const std::string& path, std::string_view text);
// False after a message about what went wrong.
bool WriteSource(const Document& document, const std::string& path, std::string_view text, bool makesFolders = false);
