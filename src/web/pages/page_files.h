// A document's pages on disk.
#pragma once

#include <string>
#include <string_view>

#include "web/pages/page.h"

// False after a message. Who keeps what he wrote there keeps that one file.
bool StorePage(const Document& document, const std::string& file, std::string_view text, int charset);

// The page of the node, in the character set that it names. False after a message.
bool WritePageFile(PageSite& site, Node* node, const std::string& file, const std::string& title, bool isSubPage);

// Of one folder, or of a frame, which shows its first child. The file's name; empty when it could not be written.
std::string WriteFolderPage(PageSite& site, Node* folder);

// From the last to the first. The document's own page comes after them.
bool WriteFolderPages(PageSite& site);

// Pages that tell of the size or date of a file get it when all of them are written. Gives what they tell.
std::vector<std::string> CompletePages(PageSite& site);

// What stands below a part, for the page that it belongs to.
std::string WritePartPage(PageSite& site, Node* part, const std::string& file);
