// Statements and blocks of the C family.
#pragma once

#include <string>

#include "base/keywords.h"
#include "srcgen/run.h"

TKeywordCode CKeywordOf(const Node* node);                  // "else if" is one keyword
bool IsCBlock(const GenerationRun& run, const Node* node);  // its nodes stand inside a block, not a function
Close CloseOf(const GenerationRun& run, const Node* node);
bool IsCalledKeyword(const Node* node);  // "printf" is a function like any other
std::string MakeIncludeLine(const Node* node);

// The node behind a type stands on its last line: "} Point;"
bool NamesTypeBefore(const Node* node);
