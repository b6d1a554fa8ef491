// The first line of a file comment, which also tells a document's language when it is loaded.
#pragma once

#include <string>
#include <string_view>

#include "outline/document.h"

// "File: demo.c (C++)". The folder is left out; a text document is named as its ".txt" file and tells its style.
std::string MakeFileCommentTitle(const Document& document, std::string_view fileName);
std::string GetTextDocStyleLabel(const Document& document);  // " (Slide) (Blue)"

// The tree takes the language that the file line of its root names. Without one it keeps its own.
void DetectDocumentLanguage(Document& document);
