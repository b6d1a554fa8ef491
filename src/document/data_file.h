// The side file of a document, "x.qzp" beside "x.pat": what its nodes remember beyond their text, which of them were
// visible and where they stood in the generated source. It is a cache, and any doubt about it means doing without.
#pragma once

#include <string>
#include <string_view>

#include "outline/document.h"

std::string GetDataFileName(std::string_view documentName);

// Beside these bytes of the document's file: other programs take the names from there, in the character set of those.
std::string DataFileBytes(const Tree& tree, std::string_view outline = {});
// Takes the records into a tree whose titles are parsed. False, with nothing changed, when they don't belong to it.
bool ReadDataFile(Tree& tree, std::string_view bytes);

void WriteDataFile(const std::string& documentName, const std::string& bytes);  // without any, no file stays there
void SaveDataFile(const Document& document);
