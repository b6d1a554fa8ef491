// Parts of a document that are files of their own, and files that a document takes in.
#pragma once

#include <optional>
#include <string>

#include "srcgen/driver.h"
#include "srcgen/run.h"

// The texts of the nodes, each below its head as a comment, with a blank line between them.
std::string WriteNodeTexts(GenerationRun& run, Node* first, Node* last);

// Writes the file that a part node names, in the language of its name. Gives the name that was written; empty: nothing
// was, and the user knows why.
std::string GeneratePartFile(Document& document, const std::string& file, Node* part);
void GenerateMissingCssParts(Document& document, const Node* node);

// The outline that a part node names; empty when it isn't there.
std::string OutlineOfPart(const Document& document, const Node* part);
// Says which files the parts up to the end name that aren't there.
void TellMissingParts(const Document& document, const Node* first, const Node* end = nullptr);
inline void TellMissingParts(const Document& document) { TellMissingParts(document, document.tree.Root()->Next()); }

// Nothing when the file may not be read, or is too much: parts that take each other in twice double at each level.
std::optional<std::string> ReadInto(const Document& document, const std::string& file, Inclusions& all);

// What a part node holds, at its place in the output.
void WriteInlinePart(GenerationRun& run, Node* part);
// A page of PHP that the code of another one takes in: its own code goes on there.
std::string PieceOfCode(const std::string& page);
// Copies the lines of a file, indented as the node is.
void IncludeLinkedFile(GenerationRun& run, const std::string& file, Node* node);
