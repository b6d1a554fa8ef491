#include "settings/own_files.h"

#include <algorithm>
#include <cstdlib>
#include <map>
#include <set>

#include "base/encoding.h"
#include "base/languages.h"
#include "base/paths.h"
#include "base/text.h"
#include "platform/clock.h"
#include "platform/files.h"
#include "platform/messages.h"
#include "settings/app_info.h"
#include "settings/copy_origin.h"
#include "settings/option.h"
#include "settings/panels.h"

namespace {

// Read before this window starts others, which are told its own.
const std::string startersFolder = [] {
  const char* folder = std::getenv(kStartersFolder);
  return std::string(folder ? folder : "");
}();

std::string CopyPath(std::string_view name, int copy) {
  return TemplatePath(std::string(name) + (copy == 1 ? "" : std::to_string(copy)) + ".pat");
}

// The other copies from 1, without this one.
int NumberOf(int other) { return other == 0 ? App().copy : other < App().copy ? other : other + 1; }

std::string NameByPattern(const std::string& base, int expectedLanguage, bool& namesLanguage) {
  constexpr std::string_view kCompletions = "Completions_", kFilter = "_Filter", kSkin = "_CSSPart";
  if (base.starts_with(kCompletions)) {
    const std::string part = base.substr(kCompletions.size());
    if (part == "All") return Say("汎用ｺﾝﾌﾟﾘｰｼｮﾝ(補完)", "Completions for All");
    return Say("ｺﾝﾌﾟﾘｰｼｮﾝ(補完) [", "Completions [") + part + "]";
  }
  if (base.ends_with(kFilter)) return base.substr(0, base.size() - kFilter.size()) + Say(" ﾌｨﾙﾀ", " Filter");
  if (base.ends_with(kSkin)) return base.substr(0, base.size() - kSkin.size()) + Say(" ｽｷﾝ", " Skin");
  const size_t mark = base.rfind('_');
  const std::string named = mark == base.npos ? std::string() : base.substr(mark + 1);
  const int language = named.empty() ? kNone : LangCodeFromName(named);
  if (language == kNone || language != expectedLanguage) return {};
  namesLanguage = true;
  return base.substr(0, mark) + " [" + named + "]";
}

std::set<std::string> RowsIn(const std::string& file) {
  std::set<std::string> rows;
  for (const std::string& line : Lines(TextFromFile(ReadFile(file).value_or("")))) rows.emplace(Trim(line));
  return rows;
}

// Which of the earlier copies gives way to the next one: the first that is missing, or that with the fewest rows that
// stand in no other copy and no more in its own outline. That of the last copy may not be saved yet: the copies tell
// what became of it. Where comparing them takes long, the last one.
size_t LeastMissed(const std::string& copy, const std::vector<std::string>& earlier) {
  constexpr size_t kLong = 1 << 20;
  const auto missing = std::ranges::find_if_not(earlier, FileExists);
  const size_t last = earlier.size() - 1;
  if (missing != earlier.end()) return static_cast<size_t>(missing - earlier.begin());
  const std::string latest = ReadFile(copy).value_or("");
  if (latest.size() > kLong) return last;
  const auto open = OriginOf(copy, latest);
  std::vector<std::set<std::string>> all;
  std::map<std::string, int> holders;
  for (const std::string& row : RowsIn(copy)) ++holders[row];
  for (const std::string& file : earlier) {
    for (const std::string& row : all.emplace_back(RowsIn(file))) ++holders[row];
  }
  size_t least = last, fewest = std::string::npos;
  for (size_t i = earlier.size(); i-- > 0;) {
    const auto origin = OriginOf(earlier[i], ReadFile(earlier[i]).value_or(""));
    const bool isOpen = origin && open && origin->fileName == open->fileName;
    const std::set<std::string> saved = RowsIn(origin && !isOpen ? origin->fileName : "");
    const auto isMissed = [&](const std::string& row) { return holders[row] == 1 && !saved.contains(row); };
    const auto missed = static_cast<size_t>(std::ranges::count_if(all[i], isMissed));
    if (missed < fewest) least = i, fewest = missed;
  }
  return least;
}

}  // namespace

std::string TemplatePath(std::string_view fileName) { return TemplatesFolder().append("/").append(fileName); }

std::string AutoBackupPath(int other) { return CopyPath("AutoBackup", NumberOf(other)); }
std::string AutoSavePath(int other) { return CopyPath("AutoSave", NumberOf(other)); }

bool IsBackupFile(std::string_view file) {
  const std::string_view name = FileNameOf(file);
  return (name.starts_with("AutoBackup") || name.starts_with("AutoSave")) && FolderOf(file) == TemplatesFolder();
}

bool IsOwnCopy(const std::string& file) {
  return IsBackupFile(file) || IsWithin(TemporaryFolder(), file) ||
         (!startersFolder.empty() && IsWithin(startersFolder, file));
}

std::string MemoBackupPath(const TabPage& slot, int copy) {
  if (copy == 0) copy = App().copy;
  return TemplatePath(slot.backupName) + (copy == 1 ? "" : "_" + std::to_string(copy));
}

std::vector<std::string> EarlierCopies(const std::string& copy) {
  const std::string stem = HasExtension(copy, ".pat") ? std::string(WithoutExtension(copy)) : copy;
  std::vector<std::string> files = {stem + ".bak"};
  for (char number = '2'; number <= '9'; ++number) files.push_back(stem + ".bk" + number);
  return files;
}

void PutAside(const std::string& copy) {
  if (!FileExists(copy)) return;
  const std::vector<std::string> earlier = EarlierCopies(copy);
  const size_t given = LeastMissed(copy, earlier);
  for (const std::string ending : {"", ".file"}) {  // the note of whose it is
    for (size_t i = given; i > 0; --i) RenameFile(earlier[i - 1] + ending, earlier[i] + ending);
    CopyFile(copy + ending, earlier.front() + ending);
  }
}

std::string TemplateVariantPath(std::string_view name, int language, std::string_view suffix) {
  const std::string_view variant = suffix.empty() ? Languages[language].displayName : suffix;
  return TemplatePath(std::string(name).append("_").append(variant).append(".pat"));
}

bool TemplateVariantExists(std::string_view name, int language, std::string_view suffix) {
  return FileExists(TemplateVariantPath(name, language, suffix));
}

OwnFileName GetOwnFileDisplayName(std::string_view path, int expectedLanguage, std::string_view documentFolder) {
  if (EqualsNoCase(FolderOf(path), TemplatesFolder())) {
    for (const std::string& line : ShippedLines("own_files.txt", "names")) {
      const std::vector<std::string> own = Split(line, "|");
      if (EqualsNoCase(FileNameOf(path), own[0])) return {Say(own[2], own[1])};
    }
  }
  if (!documentFolder.empty() && EqualsNoCase(path, CombinePath(documentFolder, "ImageFrame.pat"))) {
    return {Say("省略時ｲﾒｰｼﾞﾌﾚｰﾑ(", "default image frame(").append(documentFolder).append(")")};
  }
  OwnFileName result;
  result.name = NameByPattern(BaseNameOf(path), expectedLanguage, result.namesLanguage);
  return result;
}

std::vector<std::string> ShippedLines(std::string_view file, std::string_view heading) {
  thread_local std::map<std::string, std::string> files;
  const auto [all, isNew] = files.try_emplace(std::string(file));
  if (isNew) all->second = ReadFile(CombinePath(ShippedDataFolder(), file)).value_or("");
  return Lines(SplitAt(SplitAt(all->second, "\n= " + std::string(heading) + "\n").after, "\n\n").before);
}

void AppendLogEntry(std::string_view message) {
  if (!option::RecordLog || App().copy != 1) return;
  const DateTime now = Now();
  std::string entry = "\t";
  entry.append(message).append(" () //  %% ").append(FormatDate(now, "yyyy/mm/dd"));
  if (now.hour || now.minute || now.second) entry.append(" ").append(FormatDate(now, "hh:nn:ss"));
  entry += '\n';

  const std::string path = TemplatePath("Log.pat");
  if (!FileExists(path)) {
    MakeFolders(TemplatesFolder());
    WriteFile(path, TextToFile("root ()\n" + entry));
  } else if (IsAscii(entry)) {
    AppendToFile(path, TextToFile(entry));
  } else if (const auto bytes = ReadFile(path)) {
    // The whole file must stay in one encoding.
    WriteFile(path, TextToFile(TextFromFile(*bytes) + entry));
  }
}
