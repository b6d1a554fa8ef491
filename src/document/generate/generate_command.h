// Generating the source of a document, with everything that belongs to it: scripts, part files, the panel that shows
// it.
#pragma once

#include <string>

#include "outline/tree_context.h"

// Writes the source file of the tree's document and shows it. False when it was not written.
bool GenerateSource(TreeContext& context);

// Writes every part file that the outline names. The last name, empty when there was none.
std::string GenerateAllPartFiles(TreeContext& context, bool pages = false, bool testProgram = false);
