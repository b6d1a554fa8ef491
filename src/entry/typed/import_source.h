// Sources as nodes of a document.
#pragma once

#include <string>

#include "outline/document.h"

// Each statement as if it were typed, behind the selected node. While it is read the document has the language of the
// source; one that held nothing keeps it.
void ImportSource(Document& document, const std::string& text, int language, const std::string& file = {});
