// Finding one's way in the running program, and in the folders of the run.
#pragma once

#include <string>

#include "outline/document.h"
#include "platform/control.h"

Control& Component(const std::string& name);  // a scenario error when there is none

// The tree that had the focus last, whatever has it now.
Document& LastTree();
void NoteFocus();

// A place in a text, in characters.
struct CharRange {
  size_t start = 0, length = 0;
};
CharRange SelectionIn(Control& control);
void SelectInFocus(CharRange range);

const std::string& WorkFolder();  // where the scenario's files are; the program may have gone elsewhere
// "SETTINGS/QZ.INI", "TEMPLATES/x.pat", "HOME/x" and "TEMPORARY/x" stand for files in the folders of the run.
std::string WithRealFolder(const std::string& name);  // anything else stays as it is
std::string RealName(const std::string& name);
std::string ShownName(const std::string& text);  // the other way round, for every name in a text
