// Ready-made beginnings of data files, as nodes.
#pragma once

#include <string>

#include "outline/document.h"

// "?xml" in the character set of the user's language, or in another one.
Node* InsertXmlHeader(const Document& document, std::string encoding = {});
Node* InsertSvgHeader(const Document& document,
                      std::string encoding = {});  // the document type too, where there is none

// A part with the page that runs the document's script or applet.
Node* InsertProgramPage(const Document& document);

// The character set that a new header of this document names: one that holds all of its texts.
std::string HeaderEncoding(const Tree& tree);
