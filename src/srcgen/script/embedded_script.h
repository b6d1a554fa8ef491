// Script and style sheets inside a page.
#pragma once

#include "srcgen/run.h"

// An element that holds script, with its code in the language of that script.
void WriteEmbeddedScript(GenerationRun& run, Node* element);
// The block of PHP that the file begins with. It holds the comments too, that of the file and those above it: whatever
// stands before the code is sent, and then no header can be, nor a picture or data alone.
void WriteOpeningCode(GenerationRun& run, Node* first, Node* code);
void WriteEmbeddedStyle(GenerationRun& run, Node* element);
