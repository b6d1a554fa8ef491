// What file dialogs and questions about files have in common.
#pragma once

#include <string>

bool ConfirmChanged(const std::string& file);  // that somebody else saved meanwhile
// False after a message: a tree has it open, and would lose what it holds, or take away again what is written there.
bool ConfirmNoTree(const std::string& file);
bool ConfirmWritten(const std::string& file, const std::string& error);  // false after a message with the error
std::string OutlineFilter();                                             // for a dialog about outlines alone
std::string GetPatFileFilter(bool allFirst = false);

// A folder: the one chosen last is proposed, with Ctrl or Shift that of the main document. Empty: none was chosen.
std::string SelectFolder();
