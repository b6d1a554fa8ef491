// What the files of documents are called, and what their names tell.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "outline/document.h"

// A data-flow document, "x.dfl", is drawn and generated in its own way.
bool IsDataFlowDocument();

bool IsUnnamed(const Document& document);
std::string NewFileNameFor(const Document& document);  // in the folder of its document
// "a_b.pat" for the document that these outlines make together; none where a file of that name would be overwritten.
std::string NameOfMerged(const Document& document, std::string_view folder, const std::vector<std::string>& names);
