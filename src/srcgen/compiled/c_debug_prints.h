// "DebugPrint" and "Trace" in C and C++. What the program has under these names is called; else C prints each value as
// its type wants it, printf("s = %d\n", s), and C++ by a template that the program gets, DebugPrint("s = ", s).
#pragma once

#include "srcgen/generator.h"

bool IsDebugCall(const GenerationRun& run, const Node* node);
Statement MakeDebugPrint(GenerationRun& run, Node* node);

// The library that they need comes before the first code of the document, unless it is there: found before the first
// line, written before the node that comes next.
void PlacePrintLibrary(GenerationRun& run);
void WritePrintLibrary(GenerationRun& run, const Node* next);
