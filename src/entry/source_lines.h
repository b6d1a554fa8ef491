// A whole source text as the lines that somebody would type into the node input dialog: one statement each, the head of
// a block, or its end.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/languages.h"

struct SourceLine {
  std::string text;           // holds line breaks only where these say something
  size_t begin = 0, end = 0;  // its place in the source
  // Blocks that no sign opens and ends: what belongs to "if (x)" and "def f():".
  bool opensBlock = false;
  int endsBlocks = 0;             // behind this line
  std::vector<size_t> ends = {};  // the places behind their end tags
  bool isKept = false;            // as it stands: no node has a form for it
  int language = kNone;           // of a script within a page
};

// A part of the source from a line's begin on, less the blanks that all of its lines begin with. Texts keep theirs.
std::string TextOfLines(std::string_view source, size_t begin, size_t end, int language);

std::vector<SourceLine> SplitIntoLines(std::string_view source, int language);
