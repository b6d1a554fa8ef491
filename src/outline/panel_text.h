// A panel shows a text, and a save has to know which file that belongs to. Both come, go and are undone together:
// whoever replaces the whole text of a panel does it here. What somebody typed there stays in a file of this program.
#pragma once

#include <string>
#include <string_view>

#include "settings/panels.h"

// The text differs from what its file held when that was read or written here last, on whatever page; one without a
// file from what the program put there.
bool IsUnsaved(const TabPage& page);
bool IsFileAsKnown(const std::string& file, std::string_view bytes);  // these are what it held then

// What a file holds now. Pages that show it, and nothing of their own, go along.
void NoteFile(const std::string& file, std::string_view bytes);
void RefreshFiles();  // after scripts, which can have changed any
void NoteSaved(TabPage& page, const std::string& text, std::string_view bytes);  // the file of the page

// Asks about an unsaved text. False: the user wants to keep it there.
bool MayReplaceText(TabPage& page);
inline bool (*askAboutText)(TabPage& page) = nullptr;  // whoever knows how texts are saved

// A text that can be had again: the words of a program, a node's note, a file. Ends what could be undone. False: the
// user keeps what he wrote there.
bool ShowText(TabPage& page, std::string_view text, const std::string& fileName = {});
bool ShowFile(TabPage& page, const std::string& file);  // the name alone of one that holds no text
void AddText(TabPage& page, std::string_view text);     // below what stands there
// A text that the user may have nowhere else. Undo takes it back.
void PutText(TabPage& page, std::string_view text, const TextFile& file = {});
void NoteShown(const TabPage& page);  // what it shows can be had again

void NoteTextChange(TabPage& page);  // whoever made it

// The copy of a panel's text, and of the name of its file. That of an unsaved text is a draft: the next start shows it.
void BackUpText(const TabPage& page);        // before a command changes it, if the user wants that
void ExchangeWithCopy(TabPage& page);        // twice is as before
std::string KeepDraft(const TabPage& page);  // gives what went wrong, or empty
void EndDraft(const TabPage& page);
bool BringBackDraft(TabPage& page);  // false: there is none
