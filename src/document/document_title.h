// What a document is called: its own description, or what its file and nodes say.
#pragma once

#include <string>

#include "outline/tree_context.h"

std::string GetTreeTitle(const TreeContext& context);

std::string GetLanguageLabel(const TreeContext& context);  // "c (C++)", as the window caption shows it
