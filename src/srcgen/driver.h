// From a tree, or a part of it, to a source file or a text.
#pragma once

#include <string>

#include "srcgen/run.h"

struct SourceRequest {
  std::string fileName;  // named in messages and comments also when the text goes elsewhere
  Target target = Target::File;
  bool askOverwrite = false;
  Node* selection = nullptr;  // only this subtree, in languages that number their nodes
  bool followsMark = false;   // only the siblings from the mark to the selected node, in languages that can do that
  bool testProgram = false;
};
struct SourceResult {
  bool done = false;     // false: refused, or not written; the user has been told why
  std::string fileName;  // as it was written
  std::string text;      // when the target is no file
  bool onlyMarked = false;
  bool corrected = false;  // characters that the language can't hold were escaped
  std::string find;        // a character that was corrected in several places, for the find dialog
};
// Generates the whole document. A file is replaced only by a complete new one.
SourceResult GenerateSourceFile(Document& document, const SourceRequest& request);

// What it would write to that file. Of a document that none of the three trees shows.
std::string GenerateAside(Document& document, const std::string& file, Inclusions& all);

void ResetNodeLineNumbers(Tree& tree);  // those of a part are of its own file

// Writes nodes in the language of their place, inside the run that is on. Those of the base level are not indented.
void GenerateNodeRange(GenerationRun& run, Node* first, Node* last, int baseLevel = 0);
// The same as a run of its own. The nodes keep the lines they have in the document's file.
std::string GenerateRangeToText(Document& document, Node* first, Node* last, Target target = Target::Clipboard);
// As they stand in the source of the whole document: a member of a class without its "Point::".
// Whoever compares that with what was typed wants nothing added by options, and nothing completed.
std::string GenerateInPlace(Document& document, Node* first, Node* last, bool isAsTyped = false, bool completes = true);
