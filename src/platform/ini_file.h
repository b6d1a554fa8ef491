// One settings file: a section of keys and values. Keys compare without regard to case; unknown keys and the order of
// the lines survive a save.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

class IniFile {
 public:
  explicit IniFile(std::string path, std::string section = "QZ");  // reads it; a missing one is empty

  // Blanks around a value are stripped, then one pair of double quotes.
  std::optional<std::string> Read(std::string_view key) const;
  std::string ReadText(std::string_view key, std::string_view missing = {}) const;
  int ReadNumber(std::string_view key, int missing) const;  // also "$1F" and "0x1F"
  bool ReadFlag(std::string_view key, bool missing) const;

  void Write(std::string_view key, std::string_view value);
  void Write(std::string_view key, const char* value) { Write(key, std::string_view(value)); }
  void Write(std::string_view key, int value);
  void Write(std::string_view key, bool value);

  // Reads the file again and puts only what was changed here into it, so that another copy's keys survive: a key that
  // still has the value it was read with is not a change. In one step; the file's date moves even when nothing changed.
  // What went wrong, or empty.
  std::string Save();

 private:
  struct Line {
    std::string key;  // lower case; empty for a line that is kept as it is
    std::string text;
  };
  struct Content {
    std::vector<Line> lines;  // up to the end of the section
    std::string rest;
    std::unordered_map<std::string, size_t> index;  // of the keys in lines
    bool hasSection = false;
  };
  Content Load() const;
  void Set(Content& content, std::string_view key, std::string_view value) const;

  std::string path_;
  std::string section_;
  Content content_;
  std::vector<std::string> changed_;  // keys as they were written, in that order
};
