#include "settings/written_files.h"

#include <algorithm>
#include <cstdint>
#include <cstdlib>
#include <optional>
#include <string>
#include <unordered_map>
#include <unordered_set>
#include <utility>

#include "base/paths.h"
#include "base/regex.h"
#include "base/text.h"
#include "platform/files.h"
#include "platform/messages.h"
#include "settings/busy.h"
#include "settings/permissions.h"

namespace {

using Hashes = std::unordered_map<std::string, std::string>;  // by the file's real name

// A line for each time that a file changed: its hash, a blank, its name. The last one counts. What is gone
// is forgotten.
class Record {
 public:
  explicit Record(std::string name) : path_(SettingsFolder() + "/" + std::move(name)) {}

  // Null when the file isn't noted.
  const std::string* HashOf(const std::string& file) {
    if (const auto time = FileTime(path_); time != time_) Read();  // another copy has written there
    const auto found = hashes_.find(RealPath(file));
    return found == hashes_.end() ? nullptr : &found->second;
  }
  void Note(const std::string& file, const std::string& hash) {
    if (const std::string* known = HashOf(file); known && *known == hash) return;
    const std::string name = RealPath(file);
    if (Contains(hash + name, "\n")) return;  // it would write lines of its own
    hashes_[name] = hash;
    const FolderLock lock(SettingsFolder());
    AppendToFile(path_, hash + " " + name + "\n");
    time_ = FileTime(path_);
  }

 private:
  void Read() {
    const FolderLock lock(SettingsFolder());
    hashes_.clear();
    const std::string record = ReadFile(path_).value_or("");
    const std::vector<std::string> lines = Lines(record);
    for (const std::string& line : lines) {
      const TextPair entry = SplitAt(line, " ");
      if (entry.found) hashes_[std::string(entry.after)] = entry.before;
    }
    const size_t gone = std::erase_if(hashes_, [](const auto& entry) { return !FileExists(entry.first); });
    if (gone > 0 || lines.size() > 2 * hashes_.size() + 100) {
      std::string shorter;
      for (const auto& [file, hash] : hashes_) shorter.append(hash).append(" ").append(file).append("\n");
      WriteFile(path_, shorter);
    }
    time_ = FileTime(path_);
  }

  std::string path_;
  Hashes hashes_;
  std::optional<int64_t> time_;
};

Record& Written() {
  static Record record("written");
  return record;
}
Record& SavedOutlines() {
  static Record record("outlines");
  return record;
}
// By the name that an outline was given later: the one that it had when the user was asked about it.
Record& FormerNames() {
  static Record record("former_names");
  return record;
}
// By a text that the user changed here: its fingerprint now, a bar, the one that it came with.
Record& Edited() {
  static Record record("edited");
  return record;
}

// A blank would end it in the record.
std::string FormerName(const std::string& document) {
  const std::string* former = FormerNames().HashOf(document);
  return former ? ReplaceAll(*former, "\t", " ") : RealPath(document);
}

std::unordered_set<std::string>& ForeignOutlines() {
  static std::unordered_set<std::string> files;
  return files;
}

std::string HashText(std::string_view bytes) { return std::to_string(HashOf(bytes)); }

bool IsAsWritten(const std::string& file, std::string_view bytes) {
  const std::string* known = Written().HashOf(file);
  return known && *known == HashText(bytes);
}

bool MayOverwrite(const std::string& file, const std::string& old) {
  static std::unordered_map<std::string, uint64_t> refused;  // what was to be kept
  const auto known = refused.find(file);
  if (KeepsRefusals::Now() && known != refused.end() && known->second == HashOf(old)) return false;
  const bool may = ConfirmLoss(file + " は他で作成されています 上書きしますか?",
                               file + " was written by someone else. Overwrite it?");
  refused[file] = may ? 0 : HashOf(old);
  return may;
}

// Hidden files are read by other programs, wherever they are.
bool IsElsewhere(const std::string& document, const std::string& path) {
  const std::string home = RealPath(std::string(FolderOf(document)));
  return !IsWithin(home, path) || Contains(path.substr(home.size()), "/.");
}

// Half of what the user has lies below it: who says yes to one file there doesn't mean all the others.
bool IsWide(const std::string& folder) {
  static const Regex kWide("/[^/]*|/(home|media|mnt|run|run/media|run/user)/[^/]*");
  return kWide.MatchesWhole(folder) || IsWithin(folder, RealPath(HomeFolder())) ||
         IsWithin(folder, RealPath(DocumentsFolder()));
}

// Other programs run or obey what they find there.
bool IsObeyed(const std::string& path) {
  static const Regex kObeyed("^/(bin|boot|dev|etc|lib[^/]*|proc|sbin|sys|usr)/|/\\.");
  const char* searchPath = getenv("PATH");
  return kObeyed.Matches(path) || std::ranges::count(Split(searchPath ? searchPath : "", ":"), FolderOf(path)) > 0;
}

struct Use {
  std::string name, japanese, english, preposition;
};

// A yes to a folder is one to what lies below it.
bool MayUse(const std::string& document, const std::string& file, const Use& use) {
  const bool isHidden = IsWithin(RealPath(std::string(FolderOf(document))), file);
  const std::string why = isHidden ? Say(" は隠しﾌｧｲﾙです\n", " is a hidden file.\n")
                                   : Say(" は文書のﾌｫﾙﾀﾞの外です\n", " is outside the document's folder.\n");
  const auto request = [&](const std::string& place) {
    const bool isOne = place == file;
    return Request{
        .matter = use.name + "\n" + FormerName(document) + "\n" + place,
        .subject = file,
        .japanese = file + why + (isOne ? "この" : place + "/ の") + use.japanese,
        .english = file + why + use.english + (isOne ? " this file?" : " files " + use.preposition + place + "/?")};
  };
  const std::string folder(FolderOf(file));
  if (IsObeyed(file) || IsWide(folder)) return MayDo(request(file));
  for (std::string each = folder; !IsWide(each); each = FolderOf(each)) {
    if (IsAllowed(request(each))) return true;
  }
  return MayDo(request(folder));
}

bool Complain(const std::string& file, const std::string& failure) {
  ShowWarning(Say(file + " に書き込めません: " + failure, "Can't write " + file + ": " + failure));
  return false;
}

// To where the file led when the user was asked.
bool Write(const std::string& file, const std::string& target, std::string_view bytes) {
  if (RealPath(file) != target) {
    return Complain(file, Say("ﾘﾝｸが変更されました", "it leads to another place now"));
  }
  const std::string failure = ReadFile(target) == bytes ? "" : WriteFile(target, bytes);
  if (!failure.empty()) return Complain(file, failure);
  return NoteWritten(target, bytes), true;
}

// Under a name that nothing has, not even a link that leads elsewhere.
bool KeepBeside(const std::string& file, std::string_view bytes) {
  const std::string folder = RealPath(std::string(FolderOf(file)));
  for (int number = 1;; ++number) {
    const std::string copy = file + ".bak" + (number > 1 ? std::to_string(number) : "");
    if (RealPath(copy) != CombinePath(folder, FileNameOf(copy))) continue;
    if (FileExists(copy) && ReadFile(copy) != bytes) continue;
    const std::string failure = FileExists(copy) ? "" : WriteFile(copy, bytes);
    return failure.empty() || Complain(copy, failure);
  }
}

}  // namespace

bool MayTakeIn(const std::string& document, const std::string& file) {
  const std::string source = RealPath(file);
  if (!IsElsewhere(document, source)) return true;
  return MayUse(document, source, {"read", "ﾌｧｲﾙを取り込みますか?", "Take in", "from "});
}

bool MayWriteTo(const std::string& document, const std::string& file) {
  const std::string home = RealPath(std::string(FolderOf(document))), target = RealPath(file);
  if (FolderOf(target) == home && !FileNameOf(target).starts_with('.')) return true;  // beside the document
  for (const std::string& own : {SettingsFolder(), TemplatesFolder(), ShippedDataFolder()}) {
    const std::string folder = RealPath(own);
    if (!IsWithin(folder, target) || IsWithin(folder, home)) continue;
    return Refuse(file + " には書き込めません QZ のﾌｫﾙﾀﾞです", file + " can't be written: the folder belongs to QZ");
  }
  // What the program writes for itself, in its private folder, has no name in an outline.
  if (!IsElsewhere(document, target) || IsWithin(RealPath(TemporaryFolder()), target)) return true;
  return MayUse(document, target, {"write", "ﾌｧｲﾙに書き込みますか?", "Write", "to "});
}

bool MayReplace(const std::string& document, const std::string& file, std::string_view bytes) {
  if (!MayWriteTo(document, file)) return false;
  const std::string old = ReadFile(file).value_or("");
  if (old.empty() || old == bytes || IsAsWritten(file, old)) return true;
  if (Busy::With(Reason::Batch)) return KeepBeside(file, old);  // nobody is there to answer
  return MayOverwrite(file, old);
}

bool IsGenerated(const std::string& file) { return IsAsWritten(file, ReadFile(file).value_or("")); }

bool WriteGenerated(const std::string& document, const std::string& file, std::string_view bytes) {
  const std::string target = RealPath(file);
  return MayReplace(document, file, bytes) && Write(file, target, bytes);
}

bool WriteBesideForeign(const std::string& document, const std::string& file, std::string_view bytes) {
  const std::string target = RealPath(file), old = ReadFile(file).value_or("");
  if (!MayWriteTo(document, file)) return false;
  if (!old.empty() && old != bytes && !IsAsWritten(file, old) && !KeepBeside(file, old)) return false;
  return Write(file, target, bytes);
}

void NoteWritten(const std::string& file, std::string_view bytes) { Written().Note(file, HashText(bytes)); }

void MeetOutline(const std::string& file, std::string_view bytes) {
  const std::string* known = SavedOutlines().HashOf(file);
  if (!known || *known != Fingerprint(bytes)) ForeignOutlines().insert(file);
}
bool IsForeign(const std::string& outline) { return ForeignOutlines().contains(outline); }
void TakeForOwn(const std::string& outline) { ForeignOutlines().erase(outline); }
void TakeForOwnAsSaved(const std::string& outline) {
  TakeForOwn(outline);
  NoteSavedHere(outline, ReadFile(outline).value_or(""));
}
void NoteSavedAs(const std::string& former, const std::string& outline) {
  const std::string name = former.empty() ? RealPath(outline) : FormerName(former);
  if (FormerName(outline) != name) FormerNames().Note(outline, ReplaceAll(name, " ", "\t"));
}
void NoteSavedHere(const std::string& outline, std::string_view bytes) {
  SavedOutlines().Note(outline, Fingerprint(bytes));
}

void NoteEdited(const std::string& file, const std::optional<std::string>& before, std::string_view bytes) {
  if (before == bytes) return;
  const std::string origin = before && !IsGenerated(file) ? FingerprintAsItCame(file, *before) : "";
  Edited().Note(file, Fingerprint(bytes) + "|" + origin);
}
std::string FingerprintAsItCame(const std::string& file, std::string_view bytes) {
  const std::string now = Fingerprint(bytes), *edited = Edited().HashOf(file);
  return edited && edited->starts_with(now + "|") ? edited->substr(now.size() + 1) : now;
}
