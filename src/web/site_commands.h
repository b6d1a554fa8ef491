// Work on the pages of a copied site.
#pragma once

#include <string>
#include <vector>

#include "outline/document.h"

bool MakeFilesRelative(Document& document);  // false when the user stopped it

// What a walk over pages found, on the result page.
void ShowResultLines(const std::vector<std::string>& lines);  // in place of what stood there
std::string NotFoundLine(const std::string& target);
