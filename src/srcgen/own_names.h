// Whether a program has something of its own under a name: in its outline, in the outlines that this takes in, or in a
// header that it includes.
#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "srcgen/run.h"

using NodeTest = std::function<bool(const Node*)>;
bool HoldsWithParts(const Document& document, const Tree& tree, const NodeTest& test, int depth = 0);

// For "DebugPrint" and "Trace", of which there are few: each run looks for them once.
bool HasOwnName(GenerationRun& run, const std::string& name);

// What the program writes for debug prints of C++ stands behind this line: no header has its names from elsewhere then.
inline constexpr std::string_view kPrintGuard = "#ifndef DEBUG_PRINT";
