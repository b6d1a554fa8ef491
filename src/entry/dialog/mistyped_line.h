// A line that was mistyped when it was entered opened no block and ended none: what was typed behind it stands
// elsewhere than it would. The right line puts it there.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "outline/tree.h"

// Where the lines of a block stand whose head was mistyped: "Fro i = 1 To 3", "if (a)" without its brace.
struct LinesElsewhere {
  std::vector<Node*> behind;  // the row, with the end that stands there alone: "Next"
  Node* inner = nullptr;      // or in the last of them, which lacks its own end
  Node* end = nullptr;        // one that stands alone further out: the block around the row has ended too early
};
LinesElsewhere FindLines(Node* row, std::string_view line);
void TakeIn(Node* block, const LinesElsewhere& lines);
// "Get" over "Geet": the property above the row has a body. False: it has none.
bool BeginsBody(Node* row, std::string_view line);

bool IsMistypedEnd(Node* row, std::string_view end);      // "Edn If", over which "End If" is typed
bool LeavesBlock(Node* row, std::string_view line);       // "End If" and "Else" within an "If"
void EnterBehindBlock(Node* row, std::string_view line);  // in place of the row, with all that follows it there

// The same for a title in which a letter was corrected: "For () // i = 1 To 3". The row said the former line.
std::string LineOf(Node* row);
void PutLinesInPlace(Node* row, const std::string& former);
