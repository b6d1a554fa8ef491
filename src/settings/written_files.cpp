#include "settings/written_files.h"

#include <cstdint>
#include <optional>
#include <string>
#include <unordered_map>
#include <utility>

#include "base/paths.h"
#include "base/text.h"
#include "platform/files.h"
#include "platform/messages.h"
#include "settings/busy.h"
#include "settings/permissions.h"

namespace {

std::string RecordPath() { return SettingsFolder() + "/written"; }

using Hashes = std::unordered_map<std::string, std::string>;  // by the file's real name

// A line for each time that a file changed: its hash, a blank, its name. The last one counts. What is gone
// is forgotten.
Hashes ReadRecord() {
  const FolderLock lock(SettingsFolder());
  Hashes hashes;
  const std::string record = ReadFile(RecordPath()).value_or("");
  const std::vector<std::string> lines = Lines(record);
  for (const std::string& line : lines) {
    const TextPair entry = SplitAt(line, " ");
    if (entry.found) hashes[std::string(entry.after)] = entry.before;
  }
  const size_t gone = std::erase_if(hashes, [](const auto& entry) { return !FileExists(entry.first); });
  if (gone > 0 || lines.size() > 2 * hashes.size() + 100) {
    std::string shorter;
    for (const auto& [file, hash] : hashes) shorter.append(hash).append(" ").append(file).append("\n");
    WriteFile(RecordPath(), shorter);
  }
  return hashes;
}

// Read again when another copy has written there.
struct Record {
  Hashes hashes;
  std::optional<int64_t> time;
};
Record& TheRecord() {
  static Record record;
  if (const auto time = FileTime(RecordPath()); time != record.time) {
    record.hashes = ReadRecord();
    record.time = FileTime(RecordPath());
  }
  return record;
}

std::string HashText(std::string_view bytes) { return std::to_string(HashOf(bytes)); }

bool MayOverwrite(const std::string& file, const std::string& old) {
  static std::unordered_map<std::string, uint64_t> refused;  // what was to be kept
  const auto known = refused.find(file);
  if (KeepsRefusals::Now() && known != refused.end() && known->second == HashOf(old)) return false;
  const bool may = ConfirmYesNo(file + " は他で作成されています 上書きしますか?",
                                file + " was written by someone else. Overwrite it?");
  refused[file] = may ? 0 : HashOf(old);
  return may;
}

// Hidden files are read by other programs, wherever they are.
bool IsElsewhere(const std::string& document, const std::string& path) {
  const std::string home = RealPath(std::string(FolderOf(document)));
  return !IsWithin(home, path) || Contains(path.substr(home.size()), "/.");
}

}  // namespace

bool MayTakeIn(const std::string& document, const std::string& file) {
  const std::string source = RealPath(file);
  // What other outlines of the user were written to is made to be shared.
  if (!IsElsewhere(document, source) || IsWithin(RealPath(TemplatesFolder()), source) || IsGenerated(file)) return true;
  return MayDo({.matter = "read\n" + RealPath(document) + "\n" + std::string(FolderOf(source)),
                .subject = file,
                .japanese = source + " は文書のﾌｫﾙﾀﾞの外です そのﾌｫﾙﾀﾞのﾌｧｲﾙを取り込みますか?",
                .english = source + " is outside the document's folder. Take in files from there?"});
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
                .japanese = target + " は文書のﾌｫﾙﾀﾞの外です そのﾌｫﾙﾀﾞに書き込みますか?",
                .english = target + " is outside the document's folder. Write there?"});
}

bool MayReplace(const std::string& document, const std::string& file, std::string_view bytes) {
  if (!MayWriteTo(document, file)) return false;
  const std::string old = ReadFile(file).value_or("");
  if (old.empty() || old == bytes || IsGenerated(file)) return true;
  if (Busy::With(Reason::Batch)) return CopyFile(file, file + ".bak").empty();  // nobody is there to answer
  return MayOverwrite(file, old);
}

bool IsGenerated(const std::string& file) {
  const Hashes& hashes = TheRecord().hashes;
  const auto found = hashes.find(RealPath(file));
  return found != hashes.end() && found->second == HashText(ReadFile(file).value_or(""));
}

void KeepForeign(const std::string& file, std::string_view bytes) {
  const std::string old = ReadFile(file).value_or("");
  if (!old.empty() && old != bytes && !IsGenerated(file)) CopyFile(file, file + ".bak");
}

bool WriteGenerated(const std::string& document, const std::string& file, std::string_view bytes) {
  if (!MayReplace(document, file, bytes)) return false;
  const std::string failure = ReadFile(file) == bytes ? "" : WriteFile(file, bytes);
  if (failure.empty()) return NoteWritten(file, bytes), true;
  ShowWarning(Say(file + " に書き込めません: " + failure, "Can't write " + file + ": " + failure));
  return false;
}

void NoteWritten(const std::string& file, std::string_view bytes) {
  const std::string hash = HashText(bytes), name = RealPath(file);
  Record& record = TheRecord();
  if (std::exchange(record.hashes[name], hash) == hash) return;
  const FolderLock lock(SettingsFolder());
  AppendToFile(RecordPath(), hash + " " + name + "\n");
  record.time = FileTime(RecordPath());
}
