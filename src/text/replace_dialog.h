// The dialog that stays open while it goes through the main tree, replacing in titles and texts.
#pragma once

#include <string>

// Where the replaced text goes: it takes the place of what matched, or what the body would become is the new head.
enum class ReplaceInto { Nodes, Heads };
void OpenReplaceDialog(const std::string& find, const std::string& replace, ReplaceInto into = ReplaceInto::Nodes);
void CloseReplaceDialog();  // before the main window goes
