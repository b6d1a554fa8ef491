// The way to a page: "Home > Docs > Install".
#pragma once

#include <string>
#include <string_view>

#include "web/pages/page.h"

// From the document's page, or the one above it, down to the folder that the node is or stands in. Without any folder
// the title stands at the end.
std::string MakePathLine(const Page& page, Node* node, std::string_view title);
