// Java wants a file to be called like its public class.
#pragma once

#include <string>
#include "outline/document.h"

// Offers to save the document under the name of its class, where this source is called like the document. False: the
// user wants neither.
bool NameDocumentAfterClass(Document& document, const std::string& source);
