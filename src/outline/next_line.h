// Where the next line goes that is typed at a row. Rows that were typed as source know what they still await: nothing
// that is done elsewhere ends that, and the data file beside the outline keeps it.
#pragma once

#include "outline/tree.h"

// A place among the rows, before one stands there.
struct LinePlace {
  Place place = Place::After;
  Node* anchor = nullptr;

  bool IsBelow() const { return place == Place::LastChild || place == Place::FirstChild; }
  Node* Parent() const { return IsBelow() ? anchor : anchor->Parent(); }
  Node* Before() const {  // the sibling that it will follow, or null
    return place == Place::LastChild ? anchor->LastChild()
           : place == Place::After   ? anchor
           : place == Place::Before  ? anchor->PrevSibling()
                                     : nullptr;
  }
};

// What a line that is typed there is read as: the language of its place, and a text in what a program notes.
int LanguageOfLine(LinePlace at);

// Nothing is written behind the glossary: what would come there at the end of an outline stands before it.
LinePlace BeforeGlossary(LinePlace at);

// "class Shape(Base):" has a row for the base.
bool NamesBase(const Node* row);

// The first row below a block that is one of its lines, and not what its head says: an argument, a base.
Node* FirstLineOf(const Node* block);

// "Interface" of Basic: its routines have neither lines nor an end.
bool HoldsHeadsAlone(const Node* block);

// "if () // a Then b" and "while () // a do b end": a line of Basic or Ruby that no "else" can go on with.
bool IsWholeInLine(const Node* row);

// Its head was typed, and its end was not, whatever was typed over the head since.
bool AwaitsLines(const Node* row);

// The same, and nobody has typed any of them yet.
bool IsBegun(const Node* row);

// The place of a line that is typed behind the row: in the block that it has opened, else behind it, and behind the
// "if (a)" whose one statement it is.
LinePlace PlaceBehind(Node* row);
bool IsBehind(LinePlace at, Node* row);  // whether that is it; never behind null
// The place of the lines that a new row gives way to. It stays when that is erased.
LinePlace PlaceInsteadOf(const Node* row);
// The edit that entered the last line is over, and its row is selected. What it changed in the rows belongs to the
// line.
void GoOnTyping(const Tree& tree);
// Whether the selected row was typed last, and is selected since: what is added below it is the next line.
bool WasJustTyped(const Node* selected);
// Whoever comes back to the row sees where it stands: in the "if (a)" around it, as soon as something follows that.
void StandInBlockOf(Node* selected);
bool HasEnded(const Node* block);  // its lines are all there
