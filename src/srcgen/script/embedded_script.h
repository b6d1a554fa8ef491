// Script and style sheets inside a page.
#pragma once

#include "srcgen/run.h"

// An element that holds script, with its code in the language of that script.
void WriteEmbeddedScript(GenerationRun& run, Node* element);
// The whole file is one program, which holds the comment that describes it.
bool BeginsWithPhp(const Document& document);
void WriteEmbeddedStyle(GenerationRun& run, Node* element);
