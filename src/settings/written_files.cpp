#include "settings/written_files.h"

#include <cstdint>
#include <optional>
#include <string>
#include <unordered_map>
#include <unordered_set>
#include <utility>

#include "base/paths.h"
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
    if (Contains(name, "\n")) return;  // it would write lines of its own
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

std::unordered_set<std::string>& ForeignOutlines() {
  static std::unordered_set<std::string> files;
  return files;
}

std::string HashText(std::string_view bytes) { return std::to_string(HashOf(bytes)); }

bool MayOverwrite(const std::string& file, const std::string& old) {
  static std::unordered_map<std::string, uint64_t> refused;  // what was to be kept
  const auto known = refused.find(file);
  if (KeepsRefusals::Now() && known != refused.end() && known->second == HashOf(old)) return false;
  const bool may = ShowMessageDlg(Say(file + " は他で作成されています 上書きしますか?",
                                      file + " was written by someone else. Overwrite it?"),
                                  MessageKind::Question, Buttons::YesNo, true) == Answer::Yes;
  refused[file] = may ? 0 : HashOf(old);
  return may;
}

// Hidden files are read by other programs, wherever they are.
bool IsElsewhere(const std::string& document, const std::string& path) {
  const std::string home = RealPath(std::string(FolderOf(document)));
  return !IsWithin(home, path) || Contains(path.substr(home.size()), "/.");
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
  return MayDo({.matter = "read\n" + RealPath(document) + "\n" + std::string(FolderOf(source)),
                .subject = file,
                .japanese = source + " は文書のﾌｫﾙﾀﾞの外です\nそのﾌｫﾙﾀﾞのﾌｧｲﾙを取り込みますか?",
                .english = source + " is outside the document's folder.\nTake in files from there?"});
}

bool MayWriteTo(const std::string& document, const std::string& file) {
  const std::string home = RealPath(std::string(FolderOf(document))), target = RealPath(file);
  for (const std::string& own : {SettingsFolder(), TemplatesFolder(), ShippedDataFolder()}) {
    const std::string folder = RealPath(own);
    if (!IsWithin(folder, target) || IsWithin(folder, home)) continue;
    return Refuse(file + " には書き込めません QZ のﾌｫﾙﾀﾞです", file + " can't be written: the folder belongs to QZ");
  }
  // What the program writes for itself, in its private folder, has no name in an outline.
  if (!IsElsewhere(document, target) || IsWithin(RealPath(TemporaryFolder()), target)) return true;
  const std::string folder(FolderOf(target));
  return MayDo({.matter = "write\n" + RealPath(document) + "\n" + folder,
                .subject = file,
                .japanese = target + " は文書のﾌｫﾙﾀﾞの外です\nそのﾌｫﾙﾀﾞに書き込みますか?",
                .english = target + " is outside the document's folder.\nWrite there?"});
}

bool MayReplace(const std::string& document, const std::string& file, std::string_view bytes) {
  if (!MayWriteTo(document, file)) return false;
  const std::string old = ReadFile(file).value_or("");
  if (old.empty() || old == bytes || IsGenerated(file)) return true;
  if (Busy::With(Reason::Batch)) return KeepBeside(file, old);  // nobody is there to answer
  return MayOverwrite(file, old);
}

bool IsGenerated(const std::string& file) {
  const std::string* known = Written().HashOf(file);
  return known && *known == HashText(ReadFile(file).value_or(""));
}

bool WriteGenerated(const std::string& document, const std::string& file, std::string_view bytes) {
  const std::string target = RealPath(file);
  return MayReplace(document, file, bytes) && Write(file, target, bytes);
}

bool WriteBesideForeign(const std::string& document, const std::string& file, std::string_view bytes) {
  const std::string target = RealPath(file), old = ReadFile(file).value_or("");
  if (!MayWriteTo(document, file)) return false;
  if (!old.empty() && old != bytes && !IsGenerated(file) && !KeepBeside(file, old)) return false;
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
void NoteSavedHere(const std::string& outline, std::string_view bytes) {
  SavedOutlines().Note(outline, Fingerprint(bytes));
}
