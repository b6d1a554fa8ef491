// A panel shows a text, and a save has to know which file that belongs to. Both come, go and are undone together:
// whoever replaces the whole text of a panel does it here. What somebody typed there stays in a file of this program.
#pragma once

#include <string>
#include <string_view>

#include "settings/panels.h"

TextFile KnownFile(const std::string& file, std::string_view bytes);  // as it was read

// A text that can be had again: a file, a node's note, the words of a program. Ends what could be undone.
void ShowText(TabPage& page, std::string_view text, const TextFile& file = {});
// A text that the user may have nowhere else. Undo takes it back.
void PutText(TabPage& page, std::string_view text, const TextFile& file = {.modified = true});
// A generated or opened source. The one before it goes to Edit2 for who wants to compare them.
void ShowInSrcPanel(std::string_view text, const TextFile& file);

void NoteTextChange(TabPage& page);  // whoever made it

// The copy of a panel's text, and of the name of its file.
void KeepTypedText(const TabPage& page);     // what was typed there and saved nowhere
void BackUpText(const TabPage& page);        // any text, before a command changes it, if the user wants that
std::string KeepDraft(const TabPage& page);  // of what the user is writing; gives what went wrong, or empty
bool BringBackDraft(TabPage& page, bool ofFileAlone = false);  // false: there is none
void ExchangeWithCopy(TabPage& page);                          // twice is as before
