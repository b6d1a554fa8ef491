// A line that is typed over a row takes the place of the line that the row came of (outline/typed_lines.h), and what
// was typed behind that is read again.
#pragma once

#include <string>

#include "entry/retyped/retyped_line.h"

// Makes the rows those of the lines with this one in place of that of the row; all that come out as they were stay.
// False, with nothing changed: nobody knows its line, or the new one is a slip that would take in what stands behind
// it.
bool ReadAgain(Node* row, const Retyped& retyped);
// The same for what no line was typed for, or was changed since: its written source is that.
bool ReadWritten(Node* row, Retyped retyped);
// The line that was typed over the row, and is to stand there by itself, with the others of its statement.
std::string HeldOver(const Node* row);
// The row says again what it did before the last line that was typed over it.
void TakeBackSlip(Node* row);
// What stands there is what was meant: the line that was typed over it is forgotten.
void TakeBackLine(Node* row);
