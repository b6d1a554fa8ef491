#include "settings/stored_list.h"

#include <algorithm>
#include <tuple>

#include "base/paths.h"
#include "base/text.h"
#include "platform/dictionary_order.h"
#include "platform/ini_file.h"
#include "platform/messages.h"

namespace {

std::string Numbered(const char* key, size_t number) { return ReplaceAll(key, "#", std::to_string(number)); }

bool IsEnclosed(std::string_view text) { return text.size() > 1 && text.front() == '"' && text.back() == '"'; }

// A settings file strips quotes, so a text that has its own says so beside it.
void SaveEnclosed(IniFile& file, const std::string& key, const std::string& text) {
  const bool enclosed = IsEnclosed(text);
  file.Write(key + "IsEnclosed", enclosed);
  file.Write(key, enclosed ? ReplaceAll(text, "\n", kLineMark) : StoredText(text));
}

std::string LoadText(const IniFile& file, const std::string& key, bool enclosed, std::string_view missing) {
  const std::string text = TextFromStored(file.ReadText(key, missing));
  return enclosed && file.ReadFlag(key + "IsEnclosed", false) ? '"' + text + '"' : text;
}

// A smaller one stands first.
using SortKey = std::tuple<long, std::string, std::string>;

SortKey KeyOf(const StoredEntry& entry, SortBy by) {
  const std::string key = LowerCase(entry.key);
  switch (by) {
    case SortBy::FileName:
      return {0, std::string(FileNameOf(key)), {}};
    case SortBy::Suffix:
      return {0, std::string(ExtensionOf(key)), key};
    case SortBy::Counter:
      return {-long{entry.counter}, {}, {}};
    case SortBy::Date:
      return {-long{entry.stamp}, {}, {}};
    default:
      break;
  }
  return {0, key.starts_with('"') ? key.substr(1) : key, LowerCase(entry.second)};
}

}  // namespace

std::string StoredText(std::string_view text) {
  const std::string line = ReplaceAll(ReplaceAll(text, "\r\n", "\n"), "\n", kLineMark);
  return IsEnclosed(line) || Trim(line) != line ? '"' + line + '"' : line;
}

std::string TextFromStored(std::string_view stored) { return ReplaceAll(stored, kLineMark, "\n"); }

const std::string& StoredList::Current() const {
  static const std::string none;
  return entries.empty() ? none : entries.front().key;
}

void StoredList::SetCurrent(std::string_view text) {
  const auto search = Current() == text && !entries.empty() ? entries.front().search : StoredEntry::Search::Unknown;
  std::erase_if(entries, [&](const StoredEntry& each) { return each.key.empty() || each.key == text; });
  entries.insert(entries.begin(), {.key = std::string(text), .search = search});
  if (entries.size() > row.capacity) entries.pop_back();
}

void StoredList::SetExpression(std::string_view pattern) {
  SetCurrent(pattern);
  entries.front().search = StoredEntry::Search::ForExpression;
}

StoredEntry* StoredList::Find(std::string_view key, std::string_view second) {
  const bool ignoresCase = row.ignoresCase && HasDrive(key);
  const auto found = std::ranges::find_if(entries, [&](const StoredEntry& each) {
    return (ignoresCase ? EqualsNoCase(each.key, key) : each.key == key) && each.second == second;
  });
  return found == entries.end() ? nullptr : &*found;
}

bool StoredList::Add(StoredEntry entry) {
  if (entry.key.empty() && entry.second.empty()) return false;
  if (const StoredEntry* old = Find(entry.key, entry.second)) {
    entry.key = old->key;
    entry.counter = old->counter + 1;
    entries.erase(entries.begin() + (old - entries.data()));
  } else if (entries.size() >= row.capacity && row.fullEnglish) {
    ShowMessageLang(row.fullJapanese, row.fullEnglish);
    return false;
  } else {
    entry.counter = 1;
  }
  entries.insert(entries.begin(), std::move(entry));
  if (entries.size() > row.capacity) entries.resize(row.capacity);
  return true;
}

void StoredList::Remove(size_t index) {
  if (index < entries.size()) entries.erase(entries.begin() + static_cast<long>(index));
}

void StoredList::Sort(SortBy by) {
  std::vector<std::pair<SortKey, StoredEntry>> sorted;
  std::vector<std::string> titles;
  for (const StoredEntry& each : entries) titles.push_back(each.title);
  const std::vector<long> places = DictionaryPlaces(titles);
  for (StoredEntry& each : entries)
    sorted.emplace_back(by == SortBy::Title ? SortKey{places[sorted.size()], {}, {}} : KeyOf(each, by),
                        std::move(each));
  const auto isFixed = [&](const auto& pair) { return by == SortBy::Title && pair.second.title.empty(); };
  for (auto place = sorted.begin(); place != sorted.end(); ++place) {
    if (isFixed(*place)) continue;
    auto best = place;
    for (auto each = place + 1; each != sorted.end(); ++each) {
      if (!isFixed(*each) && each->first < best->first) best = each;
    }
    std::rotate(place, best, best + 1);
  }
  for (size_t i = 0; i < entries.size(); ++i) entries[i] = std::move(sorted[i].second);
}

void StoredList::Load(const IniFile& file) {
  entries.clear();
  const std::vector<std::string> missing = Lines(row.missing ? row.missing : "");
  const std::string count = std::string("NumOf") + row.count;
  const long capacity = static_cast<long>(row.capacity);
  // An unreadable count costs no entry.
  const long stored =
      file.Read(count) ? file.ReadNumber(count, static_cast<int>(capacity)) : static_cast<long>(missing.size());
  for (long i = 1; i <= std::clamp(stored, 0L, capacity); ++i) {
    const size_t number = static_cast<size_t>(i);
    const std::string key = Numbered(row.key, number);
    const bool hasDefault = number <= missing.size();
    if (!hasDefault && !file.Read(key)) continue;
    StoredEntry entry{.key = LoadText(file, key, row.enclosed, hasDefault ? missing[number - 1] : "")};
    if (row.second) entry.second = LoadText(file, Numbered(row.second, number), row.enclosed, "");
    if (row.title) entry.title = LoadText(file, Numbered(row.title, number), false, "");
    if (row.stamp) entry.stamp = file.ReadNumber(Numbered(row.stamp, number), 0);
    if (row.position) entry.position = file.ReadNumber(Numbered(row.position, number), 0);
    if (!Find(entry.key, entry.second)) entries.push_back(std::move(entry));
  }
}

void StoredList::Save(IniFile& file) const {
  size_t number = 0;
  const auto saveText = [&](const char* keys, const std::string& text, bool enclosed) {
    if (!keys) return;
    const std::string key = Numbered(keys, number);
    if (enclosed) {
      SaveEnclosed(file, key, text);
    } else {
      file.Write(key, StoredText(text));
    }
  };
  for (const StoredEntry& each : entries) {
    if (row.stamp && each.key.empty() && each.second.empty()) continue;
    ++number;
    saveText(row.key, each.key, row.enclosed);
    saveText(row.second, each.second, row.enclosed);
    saveText(row.title, each.title, false);
    if (row.stamp) file.Write(Numbered(row.stamp, number), each.stamp);
    if (row.position) file.Write(Numbered(row.position, number), each.position);
  }
  file.Write(std::string("NumOf") + row.count, static_cast<int>(number));
}
