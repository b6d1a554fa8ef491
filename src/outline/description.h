// What a document says about itself in the root's text: its file and language, and behind the header that the program
// keeps there, its title.
#pragma once

#include <string>
#include <string_view>

#include "outline/document.h"

struct Description {
  std::string title;  // the first paragraph in one line, or the first line alone
  std::string rest;
};
Description GetDocumentDescription(const Tree& tree, bool paragraph = true);

// The first line of that header, "File: demo.c (C++)". The folder is left out; a text document is named as its ".txt"
// file and tells its style.
std::string MakeFileCommentTitle(const Document& document, std::string_view fileName);
std::string GetTextDocStyleLabel(const Document& document);  // " (Slide) (Blue)"

// The tree takes the language that the file line of its root names. Without one it keeps its own.
void DetectDocumentLanguage(Document& document);
// In the language of a program, which it took over from the last outline, and none itself: it names no source, and no
// row is one that only programs have.
bool IsList(const Document& document);
