// A line of a page becomes a row as a person would write it: "<h1 class="a">Hello</h1>" is "h1 ()" with the text as its
// note and its attribute below it.
#pragma once

#include "entry/lines/source_lines.h"
#include "entry/words/line_place.h"

// Null where no row writes the line. That of an element which goes on writes its end, too.
Node* CreateElementRow(LinePlace at, const SourceLine& line, int language);

// The attributes of an element stand above what it holds, one behind the other.
LinePlace PlaceOfAttribute(LinePlace at);
EnteredLine EnterAttributes(LinePlace at, std::string_view text);  // class="a" hidden
