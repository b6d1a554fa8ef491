#include "settings/lists.h"

#include <algorithm>

#include "base/paths.h"
#include "base/text.h"
#include "settings/app_info.h"
#include "settings/option.h"
#include "settings/settings.h"

StoredLists Lists;

bool IsOnRemovableDrive(std::string_view file) {
  return file.starts_with("/media/") || file.starts_with("/run/media/");
}

namespace {

// Of an address that has no title of its own.
constexpr size_t kTitleLength = 80;

void AddTo(StoredList& list, StoredEntry entry, const Option& sorted, SortBy by) {
  entry.stamp = NextMySeq();
  if (list.Add(std::move(entry)) && sorted) list.Sort(by);
}

void Count(StoredEntry* entry) {
  if (entry) ++entry->counter;
}

}  // namespace

int NextMySeq() {
  Settings.mySeq = Settings.mySeq == INT32_MAX ? 0 : Settings.mySeq + 1;
  return Settings.mySeq;
}

const std::vector<StoredList*>& AllLists() {
  static const std::vector<StoredList*> lists = {
#define LIST(name, ...) &Lists.name,
#include "settings/lists.inc"
#undef LIST
  };
  return lists;
}

StoredList& FavoriteSites(bool first) {
  if (!first) return Lists.bookMarks3;
  return Lists.hiddenBookMarkMode ? Lists.hiddenBookMarks : Lists.bookMarks;
}

void AddFavoriteURL(std::string_view url, std::string_view title, bool first) {
  StoredList& list = FavoriteSites(first);
  std::string shown(title);
  if (const StoredEntry* old = list.Find(url); old && shown.empty()) shown = old->title;
  if (shown.empty()) {
    shown = url.starts_with("http") ? ShortenUrlTitle(url) : std::string(url.substr(url.find_last_of("\\/:") + 1));
  }
  AddTo(list, {.key = std::string(url), .title = shown}, option::SortedBookMarkByTitle, SortBy::Title);
}

void CountFavoriteURL(std::string_view url) { Count(FavoriteSites().Find(url)); }

bool IsFavoriteURL(std::string_view url, bool first) { return FavoriteSites(first).Find(url) != nullptr; }

void AddFavoriteTree(std::string_view file, std::string_view title) {
  AddTo(Lists.patBookMarks, {.key = std::string(file), .title = std::string(title)}, option::SortedPatBookMarkByTitle,
        SortBy::Title);
}

void CountFavoriteTree(std::string_view file) { Count(Lists.patBookMarks.Find(file)); }

void RemovePatBookMark(std::string_view file) {
  auto& entries = Lists.patBookMarks.entries;
  const auto found =
      std::ranges::find_if(entries, [&](const StoredEntry& each) { return EqualsNoCase(each.key, file); });
  if (found != entries.end()) entries.erase(found);
}

void AddFavoriteTextFile(std::string_view file) {
  if (Lists.textBookMarks.Add({.key = std::string(file), .stamp = NextMySeq()}))
    Lists.textBookMarks.Sort(SortBy::FileName);
}

void AddKeyword(std::string_view pattern) {
  AddTo(Lists.keywords, {.key = std::string(pattern)}, option::SortedKeywordListByKeyword, SortBy::Key);
}

std::string_view PatternWithoutLetter(std::string_view pattern) {
  const bool hasLetter = pattern.size() > 4 && pattern.ends_with(')') && pattern.substr(pattern.size() - 4, 2) == "(&";
  return pattern.substr(0, pattern.size() - (hasLetter ? 4 : 0));
}

void AddReplacePattern(std::string_view from, std::string_view to) {
  AddTo(Lists.replaces, {.key = std::string(from), .second = std::string(to)}, option::SortedReplaceListByReplace,
        SortBy::Key);
}

void AddPlugInEntry(std::string_view key, std::string_view label) {
  std::string merged(label);
  if (const StoredEntry* old = Lists.plugInTable.Find(key)) {
    // Each label begins with a mark ("<- "); a merged one has it once.
    merged = old->title + ' ' + std::string(CountChars(label) > 3 ? label.substr(CharToByte(label, 3)) : label);
  }
  if (Lists.plugInTable.Add({.key = std::string(key), .title = merged})) Lists.plugInTable.Sort(SortBy::Key);
}

void ResetKeywordList() {
  Lists.keywords.entries.clear();
  AddKeyword(
      "javascript:window.open('https://b.hatena.ne.jp/add?mode=confirm&is_bm=1&title='+escape(document.title)"
      "+'&url='+escape(location.href),'_blank','width=520,height=600,resizable=1,scrollbars=1');undefined;(&B)");
}

void ResetReplaceList() {
  constexpr std::pair<std::string_view, std::string_view> pairs[] = {
      {R"(_text \(\) %%)", "_text () ! %%"},
      {R"(alt="[^"]*")", ""},
      {R"(\(|（|〔|【|［|\)|）|〕|】|］)", ""},
      {R"(\r\n)", ""},
      {R"(([ ]*\r\n)+)", "|"},
      {R"(\(\) \+)", "() -"},
      {R"(.* \(\) -)", "○&"},
      {R"(^([0-9]|\.|\(|\)|（|）|０|１|２|３|４|５|６|７|８|９|．)+)", ""},
      {R"((\r\n)+)", R"(\r\n)"},
      {"", R"(\r\n&\r\n)"},
      {"", R"(<font color="#0000ff"><b>&</b></font>)"},
      {"", R"(<font color="#00ff00"><b>&</b></font>)"},
      {"", R"(<font color="#ff0000"><b>&</b></font>)"},
      {"", "<b>&</b>"},
  };
  Lists.replaces.entries.clear();
  for (const auto& [from, to] : pairs) AddReplacePattern(from, to);
}

void AddRecentFile(std::string_view file, size_t caret) {
  if (IsOnRemovableDrive(file) || IsNewFileName(file)) return;
  Lists.prevEditFiles.Add({.key = std::string(file), .stamp = NextMySeq(), .position = static_cast<int>(caret)});
}

void AddRecentImageFile(std::string_view file, std::string_view title) {
  const StoredEntry* old = Lists.prevImageFiles.Find(file);
  const bool isBareName = title == FileNameOf(file);
  Lists.prevImageFiles.Add(
      {.key = std::string(file), .title = old && isBareName ? old->title : std::string(title), .stamp = NextMySeq()});
}

void AddPrevKeyword(std::string_view pattern) {
  if (Lists.prevKeywords.Add({.key = std::string(pattern), .stamp = NextMySeq()})) Lists.prevKeywordIndex = 1;
}

std::string ShortenUrlTitle(std::string_view url) {
  const size_t query = url.find('?');
  if (query < kTitleLength - 1) return std::string(url.substr(0, query)) + "...";
  const size_t length = CharToByte(url, kTitleLength);
  return length < url.size() ? std::string(url.substr(0, length)) + "..." : std::string(url);
}
