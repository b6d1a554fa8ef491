// A source text as lines that become rows: one statement each, the head of a block, or its end.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/languages.h"
#include "base/source_scanner.h"
#include "entry/words/scan.h"

using scan::npos;

struct SourceLine {
  std::string text;           // holds line breaks only where these say something
  size_t begin = 0, end = 0;  // its place in the source
  int level = 0;              // how many blocks of this source it stands in
  bool opensBlock = false;    // the deeper lines behind it are that block's
  bool endsBlock = false;     // "}", "end", "</p>": of the line before that stands as far out; "} else {" opens another
  bool isElement = false;     // of a list, an object, an enumeration: its comma is that of the list
  bool endsList = false;      // the comma behind it is the last sign in its list
  bool isChained = false;     // the calls on its value stand below it: ".then(a => {"; or it ends one of them
  bool lacksEndSign = false;  // nobody wrote the ";" or "," behind it; a line's end stands for it
  bool isKept = false;        // as it stands: no row has a form for it
  int language = kNone;       // of a script within a page
};

// A part of the source from a line's begin on, less the blanks that all of its lines begin with. Texts keep theirs.
std::string TextOfLines(std::string_view source, size_t begin, size_t end, int language);

// The last token that is no comment. The lines that "print <<END" announces stand behind the statement.
SourceToken LastOfCode(std::string_view source, int language);
// The line with the sign that it lacks, behind its code and before its comment.
std::string WithEndSign(std::string_view line, int language, std::string_view sign = ";");

// A line of JavaScript over several ones with the ";" that their ends stand for: that of "a()" in "x => {".
std::string WithSignsInside(std::string_view line, int language);

// Of the elements that the source leaves open: "</a>" for <a href="b.html">.
std::string MissingEndTags(std::string_view source, int language);

// In a source that is being typed each line's end ends a statement that can end there, and blocks may still be open.
std::vector<SourceLine> SplitIntoLines(std::string_view source, int language, bool isTyped = false);
