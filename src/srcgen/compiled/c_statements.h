// Statements and blocks of the C family.
#pragma once

#include <string>

#include "srcgen/generator.h"

Statement MakeCBlock(GenerationRun& run, Node* node);
Statement MakeKeywordStatement(GenerationRun& run, Node* node);  // begins with a keyword and has no nodes below it
bool IsCalledKeyword(const Node* node);                          // "printf" is a function like any other
std::string MakeIncludeLine(const Node* node);

// The ends of an initializer and of a type: "}," within another one, "} Point;" where a name follows.
std::string MakeInitializerEnd(const Node* node);
std::string MakeTypeEnd(GenerationRun& run, Node* node);

// The node behind a type stands on its last line: "} Point;"
bool NamesTypeBefore(const Node* node);
