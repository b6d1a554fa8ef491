// Small programs that outlines carry: a node names one among the templates, "Sort_Perl -r", or with ".\" before it one
// beside the document. It makes the node's text, filters one, or runs when the document is generated.
#pragma once

#include "outline/document.h"

enum class ScriptNodes { Before, After, AfterCopy };      // "_script" and "_prescript", "_postscript", ...
bool RunScriptNodes(const Tree& tree, ScriptNodes when);  // true when there are any but those that the user refused
