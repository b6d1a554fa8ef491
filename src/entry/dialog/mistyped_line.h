// A line that was mistyped when it was entered opened no block and ended none: what was typed behind it stands
// elsewhere than it would. The right line puts it there. That is so where blocks stand between words, as in Basic, Ruby
// and SQL, and where a "{" was forgotten; what isn't such a line is corrected_row.h's.
#pragma once

#include <string>
#include <string_view>

#include "outline/tree.h"

// The brackets that are open behind the text, and its quote.
size_t CountOpen(std::string_view text, int language);

std::string LineOf(Node* row);  // which may be such a one; else nothing

// Whether "End If" may be typed over the row: it was meant as the end of a block.
bool IsMistypedEnd(Node* row, std::string_view end);

// Whether the line says again what the row begins with, and the "{" behind that: its block ends further down.
bool LacksBrace(Node* row, std::string_view line);

// Types the line in place of a row that said the former one, and then all that stands behind it. False, with nothing
// changed: that wasn't mistyped, or what stands behind it is where it would be anyway.
bool TypeAgain(Node* row, std::string_view line, const std::string& former);
