// A list that the program remembers: a history, favourites, or what was typed into a prompt. The first entry is the
// newest one, and the current value where there is one.
#pragma once

#include <string>
#include <string_view>
#include <vector>

class IniFile;

struct StoredEntry {
  std::string key;     // the file, address, pattern or text
  std::string second;  // what a replace pattern puts in its place
  std::string title;
  int stamp = 0;     // when it was used last: a larger one is later
  int position = 0;  // the node or the caret to go back to
  int counter = 0;   // how often it was used in this run
  enum class Search : char { Unknown, ForText, ForExpression } search = Search::Unknown;  // while it is the current one
  bool operator==(const StoredEntry&) const = default;
};

enum class ListHome { Histories, Settings, Hidden, None };  // the file that keeps it

// A "#" in a key stands for the number of the entry, from 1.
struct ListRow {
  const char* name;
  ListHome home;
  size_t capacity;
  const char* count = nullptr;  // behind "NumOf"
  const char* key = nullptr;
  const char* second = nullptr;
  const char* title = nullptr;
  const char* stamp = nullptr;
  const char* position = nullptr;
  bool enclosed = false;          // a key "...IsEnclosed" tells that the text has quotes of its own
  const char* missing = nullptr;  // the entries when nothing is stored, one a line
  bool read = true;
  bool ignoresCase = false;            // of files with a drive letter
  const char* fullJapanese = nullptr;  // a full list refuses a new entry with this; others drop their last one
  const char* fullEnglish = nullptr;
};

// What the entries are sorted by: texts upwards, numbers downwards.
enum class SortBy { Title, Key, FileName, Suffix, Counter, Date };

struct StoredList {
  ListRow row;
  std::vector<StoredEntry> entries;

  const std::string& Current() const;            // the first text, empty when there is none
  void SetCurrent(std::string_view text);        // an empty one counts, but is forgotten with the next
  void SetExpression(std::string_view pattern);  // that a command brings, nobody typed it

  StoredEntry* Find(std::string_view key, std::string_view second = {});
  // Puts it to the top, or moves the entry that is there; its title and position are replaced, its counter grows.
  // False when the list refused it.
  bool Add(StoredEntry entry);
  void Remove(size_t index);
  void Sort(SortBy by);  // equal ones keep their order; by title those without one stay where they are

  void Load(const IniFile& file);
  void Save(IniFile& file) const;
};

// Texts in a settings file: line breaks, blanks at the ends and quotes around them survive.
std::string StoredText(std::string_view text);
std::string TextFromStored(std::string_view stored);
