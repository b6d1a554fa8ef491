// A word that may stand for a whole template: "table", "main", "_uml".
#pragma once

#include <string>

#include "outline/document.h"

void AddItemWithTemplate(Document& document, Place place, const std::string& text);
