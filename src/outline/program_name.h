// What a program that is generated from an outline is called.
#pragma once

#include <string>

#include "outline/document.h"

// The document's name; for an unnamed one that of its main class or function.
std::string GetProgramBaseName(const Document& document);
