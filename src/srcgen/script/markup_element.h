// An element of a page or data file, from its node to its tags.
#pragma once

#include "srcgen/generator.h"

// Elements, declarations such as "!DOCTYPE" and marked sections. What stands below an element follows as its content.
Statement MakeElement(GenerationRun& run, Node* node);
// In data files a class is a document type at the top, else the attributes of an element.
Statement MakeDeclarationOfClass(GenerationRun& run, Node* node);

// The node's text as markup can hold it. In data files a "&" or "<" is replaced, and the run counts that.
std::string MarkupText(GenerationRun& run, const Node* node, std::string text);
// The same for an element that was typed with its tags.
std::string TypedMarkup(GenerationRun& run, const Node* node, std::string text);
// Remarks ("_cmm") have an element for each line.
std::string KeepLines(const std::string& text);
