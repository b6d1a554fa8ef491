// How a typed text reads, wherever it stands. What it is at its place tells typed_form.h.
#pragma once

#include <string_view>

#include "base/languages.h"

// "public static void run", "function show": a routine whose brackets nobody wrote. "int size" is one where it is known
// that a routine is meant.
bool NamesRoutine(std::string_view text, int language, bool isKnown = false);

// Where "//" or "%%" can divide a title in the outline's own way: not within a quoted text, a pattern or a remark. npos
// for none.
size_t FindTitleMark(std::string_view mark, std::string_view text, int language);

bool HoldsAddress(std::string_view text);  // "see http://a.b"

// "}" and "End If" are no nodes: what comes next stands behind the block.
bool ClosesBlock(std::string_view text, int language);

// "Hello world" typed into a page: no element has such a name.
bool IsTextOfPage(std::string_view text, int language, bool commaSeparates);

// "} Point;" names the type or a variable of it: "Point". Empty for other lines.
std::string NameBehindBlock(std::string_view text);

// "} while (x > 0);" and "Loop While x > 0" give "while x > 0", which belongs to the "do" before it; empty for other
// lines.
std::string PostTestOf(std::string_view text, int language);
