// What a tree is written as: its language, and how far a level is indented.
#pragma once

#include <string>

#include "outline/document.h"

// The focused tree takes the language. Its nodes are classified again, and the source panel shows the file that it
// generates, if there is one.
void SetTreeLanguage(int language);
void SetIndentOf(int language, const std::string& indent);  // of one level; families share theirs

void ShowGeneratedSource(const std::string& file);  // in the source panel, whose text is kept in its backup
