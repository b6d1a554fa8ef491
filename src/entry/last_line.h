// The line that was entered last. The next one can show that it wasn't whole: "foo" before ".bar()".
#pragma once

#include <string>
#include <string_view>

#include "base/source_tokens.h"
#include "entry/line_place.h"

struct LastLine {
  NodeRef first, last;
  std::string lines, title, text;
  bool isEnd = false;  // of a block, without a node of its own
};
LastLine& Last();
void Remember(Node* first, Node* last, std::string lines);
// A node's text that was typed as such can turn out to begin a statement too: "$compiler" before "->run()".
void NoteTypedLine(const EnteredLine& entered, std::string_view typed);
void GiveLastSigns(uint32_t signs);  // on top of what it says

bool IsBehindLast(LinePlace at);  // the place follows it, and nobody has changed it since
bool IsUnfinished(int language);  // "int f(int a)", "if (a)", "x = a +"
// A line of this place goes on in the middle of a statement, whatever it says.
bool IsWithinStatement(LinePlace at, std::string_view line, int language);
// Behind the last line: no statement begins so, or it belongs to what that says.
bool GoesOnWithLast(LinePlace at, std::string_view line, const SourceTokens& typed, int language);
bool IsBatchCommand(std::string_view line);  // "GO", ".bail on": only the program that runs the script reads it
