// Generating the source of a document, with everything that belongs to it: scripts, part files, the panel that shows
// it.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "outline/document.h"

// Writes the source file of the tree's document and shows it. False when it was not written. One of Java may need another
// name, which is asked about.
bool GenerateSource(Document& document, bool mayRename = true);

// The other view of a program, in a file of its own that another copy of the program shows.
void GenerateDualView(Document& document);

// Writes the page of a part that names an outline; gives its file.
using PartPageWriter = std::function<std::string(Node* part, const std::string& file)>;

// Writes every part file that the outline names: with a writer of pages those that belong to pages. Gives their names.
std::vector<std::string> GenerateAllPartFiles(Document& document, const PartPageWriter& pages = {},
                                              bool testProgram = false);

// Each "_copy" node below the owner names a file that is to be the same.
void CopyToTargets(const Node* owner, const std::string& file);

// The outline that this one is a part of, whose source is written anew with it. Empty without one, or without the
// user's yes when that lies elsewhere.
std::string ParentToGenerate(const Document& document);
