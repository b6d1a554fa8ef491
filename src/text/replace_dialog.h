// The dialog that stays open while it goes through the main tree, replacing in titles and texts.
#pragma once

#include <string>

void OpenReplaceDialog(const std::string& find, const std::string& replace);
void CloseReplaceDialog();  // before the main window goes
