// What a program that is generated from an outline is called.
#pragma once

#include <string>

#include "outline/tree_context.h"

// The document's name; for an unnamed one that of its main class or function.
std::string GetProgramBaseName(const TreeContext& context);

// The file whose text was turned into nodes last: it names an unnamed document.
std::string& ConvertedTextFileName();

// The head or first text of the node "title".
std::string FindTitleText(const Tree& tree);
