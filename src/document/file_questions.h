// What file dialogs and questions about files have in common.
#pragma once

#include <string>

bool ConfirmChanged(const std::string& file);                            // that somebody else saved meanwhile
bool ConfirmWritten(const std::string& file, const std::string& error);  // false after a message with the error
std::string OutlineFilter();                                             // for a dialog about outlines alone
std::string GetPatFileFilter(bool allFirst = false);

// A folder: the one chosen last is proposed, with Ctrl or Shift that of the main document. Empty: none was chosen.
std::string SelectFolder();
