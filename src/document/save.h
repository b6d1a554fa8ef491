// Documents on their way to the disk. A file is written whole or not at all, and the old one stays until then.
#pragma once

#include <string>
#include <string_view>

#include "outline/document.h"

// Saves the main document under its name. False after a message; the document then still counts as modified.
bool SaveDocument();
bool SaveIfPresave(const Document& document);  // when it has a "_presave" node and is modified; false: it failed

void NoteSaved(Document& document);  // its file holds what the tree holds

// Writes the tree as a part file and notes it in the log; nothing else about the document changes.
bool SaveTreeToFile(const Document& document, const std::string& file);

// The text as it stands, in the way that the program stores texts; makes missing folders.
bool WriteStringToFile(const std::string& file, std::string_view text);
