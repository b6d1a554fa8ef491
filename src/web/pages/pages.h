// A document as web pages.
#pragma once

#include <string>

#include "outline/document.h"

// Writes and shows them. False when something was missing; the user knows why. By the page command itself some options
// concern the result.
bool WriteDocumentPages(Document& document, bool byCommand = false);

// Only that of one folder, or of the root. Its file; empty after a message.
std::string WriteCurrentPage(Document& document, Node* folder);
// What stands below a part that names an outline, for the page that takes it in.
void WriteCurrentPart(Document& document, Node* part, const std::string& file);
