// Rows that hold source as it was typed, where none in the outline's own notation could say it.
#pragma once

#include <string>
#include <string_view>

#include "entry/words/line_place.h"

Node* KeepVerbatim(LinePlace at, std::string_view text);  // makes such a row, of one or more lines
// The node is such a row from now on. What stands below it up to its first line says no more than the text, and goes.
void BecomeVerbatim(Node* node, std::string_view text, const Node* firstLine = nullptr);
// Whether the row is such a one and holds the head of a block, in which the lines stand that are typed behind it.
bool OpensVerbatim(const Node* node, int language);
// Gives the block of such a row its last line, which can say more than the end of its brackets: "} *first, last;",
// "}, 10);".
void EndVerbatim(Node* block, std::string_view line);
// Makes such a row of the block's head, and of the branches before it: "if" with its "else". The nodes in them stay.
void MakeVerbatim(Node* block);
// A line of source is about to give a class this title. Its constructors keep reading as they do: "A(int n) {" is none
// of B.
void KeepConstructors(Node* type, const std::string& title);
// The elements of a list are about to stand below such a row. Each becomes the line that it has written until now.
void KeepElements(Node* list);
// The row keeps the note that it had or that was typed behind its line, unless that line brought one. A line that
// stands as it was typed has it in a row before it.
void KeepNote(Node* node, std::string_view note);
