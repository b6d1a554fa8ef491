// The program's own outlines that are sorted lists: links, words. An entry is one of their topmost nodes.
#pragma once

#include <string>
#include <string_view>

struct ListEdit {
  std::string text;    // the new content
  size_t index = 0;    // of the node that the entry is, or stands before
  bool found = false;  // the entry was there
  bool changed = false;
};
enum class ListUse { Add, Replace, Delete };
// Puts an entry to its alphabetical place, replaces the one whose line begins with the prefix, or deletes those.
ListEdit EditListText(std::string_view list, std::string_view title, std::string_view text, ListUse use = ListUse::Add,
                      std::string_view prefix = {});

// The same in a file, with what was changed in the trees that show it. They are loaded again afterwards.
void InsertListEntry(const std::string& file, std::string_view title, std::string_view text, ListUse use = ListUse::Add,
                     std::string_view prefix = {}, bool activatePage = false);

struct Command;
// Adds a page to the link list that the item means; any other item is about the word list, where Ctrl or Shift replaces
// what a word had, and both together delete it.
void ChangeWordList(const Command& command, std::string_view title, std::string_view text);

// "name %% text(&N)", as menus show the entries of such outlines; the letter is one of the name's.
std::string MakeAcceleratedCaption(std::string_view name, std::string_view suffix, size_t letter = 0);
