// The lists of documents and help books opened or saved last.
#pragma once

#include <string>
#include <string_view>

#include "outline/document.h"

// Puts the tree's document to the top, with its title and the selected node. Unnamed and secret ones are not listed.
void AddToPrevFiles(const Document& document, std::string_view file);

void RememberHelpBook(const std::string& file, const std::string& title);

struct Command;
struct StoredEntry;
struct StoredList;
// What the entries of all lists have in common. Ctrl deletes one, Ctrl and Shift put its file or address into the
// status bar; nothing is left to do then, and null comes back.
StoredEntry* ListEntryOf(const Command& command, StoredList& list);
// Lets the user change the title of an entry. False when it stays; an empty one is none.
bool AskForTitle(std::string& title, const StoredList* history = nullptr);
bool ConfirmExists(const std::string& file);  // false after a message
