// Statements and blocks of the C family.
#pragma once

#include <string>

#include "srcgen/compiled/compiled_generator.h"

Statement MakeCBlock(GenerationRun& run, Node* node);
Statement MakeKeywordStatement(GenerationRun& run, Node* node);  // begins with a keyword and has no nodes below it
std::string MakeIncludeLine(const GenerationRun& run, const Node* node);

std::string MakeTypeEnd(GenerationRun& run, Node* node);  // "};", "} Point;" where a name follows

// The node behind a type stands on its last line: "} Point;"
bool NamesTypeBefore(const Node* node);
