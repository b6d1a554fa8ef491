// Small programs that outlines carry: a node names one among the templates, "Sort_Perl -r", or with ".\" before it one
// beside the document. It makes the node's text, filters one, or runs when the document is generated.
#pragma once

#include <functional>
#include <string>

#include "outline/document.h"

std::string RunNodeProgram(const Node* node);  // what it wrote; empty without a program

// The text as the node's program turns it, or with what the program wrote in place of a "|". A node that names no
// program puts its head there, which changeHead may work on.
std::string FilterTextThroughNodeProgram(const Node* node, const std::string& text,
                                         const std::function<std::string(const std::string&)>& changeHead = {});

enum class ScriptNodes { Before, After, AfterCopy };      // "_script" and "_prescript", "_postscript", ...
bool RunScriptNodes(const Tree& tree, ScriptNodes when);  // true when there are any but those that the user refused

// A script of the user over a file, as the open and save dialogs do for foreign kinds of files.
void RunScriptOnFile(const std::string& file, const std::string& script, const std::string& arguments, int language);
