// From the command line to a window that its user can work in.
#pragma once

#include "app/command_line.h"

// What this copy of the program starts with. False when the user wants no further copy.
bool OpenStartDocument(const CommandLine& line);

// After a crash the lost work comes first: what was asked for opens when that is saved or closed. False: nothing waits.
bool OpenPostponed();

// Generates or shows the source of the document, as the line asks, and tells what goes wrong on the error stream.
// The status of the process.
int RunBatch(const CommandLine& line);
