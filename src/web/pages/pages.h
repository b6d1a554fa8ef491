// A document as web pages.
#pragma once

#include "outline/tree_context.h"

// Writes and shows them. False when something was missing; the user knows why. By the page command itself some options
// concern the result.
bool WriteDocumentPages(TreeContext& context, bool byCommand = false);
