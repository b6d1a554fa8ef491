// What other commands have compiled.
#pragma once

bool HasHelpCompiler();  // false after a message
// The book of the main document's help project. False after a message when none came of it.
bool CompileHelpBook();
