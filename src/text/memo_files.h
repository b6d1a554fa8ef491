// Files of the text panels: every panel that names its file can be loaded, edited and saved.
#pragma once

#include <string>

#include "settings/panels.h"

TabPage* PageWithUnsaved(const std::string& file);  // what was typed for it and saved nowhere; null: nothing
void ClearMemo(TabPage& slot);                      // to begin a new text; nothing belongs to its old file any more

// Reads the file and makes it the panel's; of a missing one it gets the name and no text. A file that the panel already
// shows keeps the selection. False: the user keeps the old text.
bool LoadFileIntoMemo(const std::string& file, TabPage& slot, bool remember = true);
// To the panel's own file; asks when that is not as the panel left it. False: not saved.
bool SaveMemo(TabPage& slot);
// Leaves name and mark of the panel alone. An existing file keeps its character set and its line breaks.
bool SaveMemoToFile(const TabPage& slot, const std::string& file);

bool ConfirmSaveMemoOnExit(TabPage& slot);  // false: the user wants to go on with the text
bool SaveMemoAs(TabPage& slot, const std::string& folder = {}, const std::string& name = {});

// Brings the panel to the front with this file in place of its text. False: the user keeps that.
bool ShowFileInMemo(const std::string& file, TabPage& slot, bool remember = true);

// Turns to the page where the file can be worked in, and gives it: the one that holds what was typed for it and saved
// nowhere, else the given one, or Edit when notes are shown there. Null when the file belongs to another program, which
// has opened it, or when the user keeps the old text.
TabPage* OpenFileInMemo(const std::string& file, TabPage& slot, size_t caret = 0);
