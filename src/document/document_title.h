// What a document is called: its own description, or what its file and nodes say.
#pragma once

#include <string>
#include <string_view>

#include "outline/description.h"
#include "outline/tree_context.h"

// From the root's text behind the header: the first paragraph in one line, or the first line alone.
inline std::string GetDocumentDescription(const Tree& tree, bool paragraph = true) {
  return ReadDescription(tree, paragraph).title;
}

std::string GetTreeTitle(const TreeContext& context);

std::string GetLanguageLabel(const TreeContext& context);  // "c (C++)", as the window caption shows it
