// What selecting, clicking and opening nodes does in the three trees.
#pragma once

#include "outline/document.h"

// After each change of the selection, by the user or by code, unless a command is busy with the tree.
void HandleTreeChange(Document& document);
int SelectionStamp();  // another one after each of them
void NoteActivity();   // the same for who types in a text

// A double click; false when the user wants none of its work.
bool OpenSelectedNode(Document& document);
void NameNodeForText();    // a node without a name becomes a text when somebody begins to write there
void OpenFromStatusBar();  // what the node refers to, or the program that it is
void OpenTextPage(const Document& document);  // to type the node's text
bool OpenNodeTarget(Document& document, Node* node);
