// A document as web pages.
#pragma once

#include "outline/document.h"

// Writes and shows them. False when something was missing; the user knows why. By the page command itself some options
// concern the result.
bool WriteDocumentPages(Document& document, bool byCommand = false);
