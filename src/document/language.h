// What a tree is written as: its language, and how far a level is indented.
#pragma once

#include <string>

#include "outline/document.h"
#include "outline/panes.h"

// The focused tree takes the language. Its nodes are classified again, and the source panel shows the file that it
// generates, if there is one.
void SetTreeLanguage(int language, Document& document = FocusedDocument());
// Who types "File: shop.sql" or "File: talk.txt (Slide)" at the start of the root's note has an outline of that kind.
void FollowTypedFileLine(Document& document, const std::string& formerNote);
void SetIndentOf(int language, const std::string& indent);  // of one level; families share theirs

void ShowGeneratedSource(const std::string& file);  // in the source panel, whose text is kept in its backup
