// Parts of a document that are files of their own, and files that a document takes in.
#pragma once

#include <string>

#include "srcgen/driver.h"
#include "srcgen/run.h"

// The texts of the nodes, each below its head as a comment, with a blank line between them.
std::string WriteNodeTexts(GenerationRun& run, Node* first, Node* last);

// Writes the file that a part node names, in the language of its name. Gives the name that was written; empty: nothing
// was, and the user knows why.
std::string GeneratePartFile(Document& document, const std::string& file, Node* part, std::string* text = nullptr);
void GenerateMissingCssParts(Document& document, const Node* node);

// The source of an outline that nobody has opened: a part of the whole, which may do what that may.
struct ClosedOutline {
  std::string_view text;  // as its file holds it
  std::string file;
  int language = 0;
  std::string className = {};  // whose members it holds, wherever its name and its nodes don't say so
  const Node* part = nullptr;  // in whose place it stands
};
SourceResult GenerateClosedOutline(const Document& whole, const ClosedOutline& outline, SourceRequest request);
// That of a part which has no source of its own yet, at its place in the output. False: it names no outline.
bool IncludePartOutline(GenerationRun& run, Node* part);

// Says which files parts name that aren't there.
void TellMissingParts(const Document& document);

// What a part node holds, at its place in the output.
void WriteInlinePart(GenerationRun& run, Node* part);
// Copies the lines of a file, indented as the node is.
void IncludeLinkedFile(GenerationRun& run, const std::string& file, Node* node);
