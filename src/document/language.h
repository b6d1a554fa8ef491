// What a tree is written as, and how its language is indented.
#pragma once

#include <string>
#include <vector>

#include "outline/document.h"

// The focused tree takes the language. Its nodes are classified again, and the source panel shows the file that it
// generates, if there is one.
void SetTreeLanguage(int language);

void ShowGeneratedSource(const std::string& file);  // in the source panel, whose text is kept in its backup

void SetIndentOf(int language, const std::string& indent);  // families share theirs

// The schemes of "Colors.pat": its topmost nodes.
struct ColourScheme {
  std::string name, note;
};
std::vector<ColourScheme> ColourSchemes();
