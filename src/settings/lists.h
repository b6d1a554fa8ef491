// All lists that the program remembers, and what adds to them: `Lists.prevFiles`, `Lists.authors.Current()`.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "settings/stored_list.h"

struct StoredLists {
#define LIST(listName, ...) StoredList listName{{.name = #listName, __VA_ARGS__}, {}};
#include "settings/lists.inc"
#undef LIST

  bool hiddenBookMarkMode = false;  // the hidden sites stand in for the first set
  bool suspendURLHistory = false;
  int prevKeywordIndex = 1;  // where the stepping commands are in prevKeywords, from 1
};
extern StoredLists Lists;

int NextMySeq();  // the stamp of the next entry

const std::vector<StoredList*>& AllLists();

// Favourites. A full list refuses a new one with a message; an empty key changes nothing.
StoredList& FavoriteSites(bool first = true);  // the first set, hidden or not, or the second one
void AddFavoriteURL(std::string_view url, std::string_view title, bool first = true);
void CountFavoriteURL(std::string_view url);  // a favourite of the first set was visited
bool IsFavoriteURL(std::string_view url, bool first = true);
void AddFavoriteTree(std::string_view file, std::string_view title);
void CountFavoriteTree(std::string_view file);  // a favourite was opened or saved
void RemovePatBookMark(std::string_view file);
void AddFavoriteTextFile(std::string_view file);
void AddKeyword(std::string_view pattern);
std::string_view PatternWithoutLetter(std::string_view pattern);  // that chooses it in a menu: "(&B)" at its end
void AddReplacePattern(std::string_view from, std::string_view to);
void AddPlugInEntry(std::string_view key, std::string_view label);
void ResetKeywordList();
void ResetReplaceList();

// Histories. What stands on a medium that will be gone can't be opened again from them.
bool IsOnRemovableDrive(std::string_view file);
void AddRecentFile(std::string_view file, size_t caret);
void AddRecentImageFile(std::string_view file, std::string_view title);
void AddPrevKeyword(std::string_view pattern);

std::string ShortenUrlTitle(std::string_view url);
