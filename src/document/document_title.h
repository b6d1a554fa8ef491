// What a document is called: its own description, or what its file and nodes say.
#pragma once

#include <string>

#include "outline/document.h"

std::string GetTreeTitle(const Document& document);
