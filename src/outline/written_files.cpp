#include "outline/written_files.h"

#include <algorithm>
#include <cstdint>
#include <optional>
#include <string>
#include <unordered_map>
#include <utility>

#include "base/japanese.h"
#include "base/paths.h"
#include "base/source_tokens.h"
#include "base/text.h"
#include "outline/document.h"
#include "outline/file_names.h"
#include "outline/file_text.h"
#include "outline/node_language.h"
#include "outline/panel_text.h"
#include "outline/trust.h"
#include "platform/files.h"
#include "platform/messages.h"
#include "settings/busy.h"

namespace {

std::string HashAsText(std::string_view bytes) { return std::to_string(HashOf(bytes)); }

// Before the hash of what was written while the user didn't trust all of the outline.
const std::string kStrange = "!";

struct Entry {
  std::vector<std::string> hashes;  // of the last texts that were written there, the newest at the end
  std::string writer;               // a fingerprint of the outline that the newest was written for

  bool Knows(const std::string& hash) const {
    return std::ranges::any_of(hashes,
                               [&](const std::string& each) { return each == hash || each == kStrange + hash; });
  }
  void Add(const std::string& hash, const std::string& byWhom) {
    constexpr size_t kMost = 20;
    std::erase(hashes, hash);
    hashes.push_back(hash);
    if (hashes.size() > kMost) hashes.erase(hashes.begin());
    writer = byWhom;
  }
};

// A checkout brings older files back, and those that another branch doesn't have; a stick brings all of its folder.
bool CanComeBack(const std::string& file) {
  std::string folder(FolderOf(file));
  if (ListFolder(folder).empty()) return true;
  while (folder.size() > 1 && !IsCheckout(folder)) folder = FolderOf(folder);
  return folder.size() > 1;
}

// A line for each time that a file changed: "HASH:WRITER /its/real/name". What is gone for good is forgotten.
class Record {
 public:
  // Null when the file isn't noted.
  const Entry* Find(const std::string& file) {
    if (const auto time = FileTime(path_); time != time_) Read();  // another copy has written there
    const auto found = entries_.find(RealPath(file));
    return found == entries_.end() ? nullptr : &found->second;
  }
  // Nothing was written here, and this is what was written in another folder under the same name.
  bool IsCopy(const std::string& file, const std::string& hash) {
    return !Find(file) && std::ranges::any_of(entries_, [&, name = FileNameOf(file)](const auto& each) {
      return FileNameOf(each.first) == name && each.second.Knows(hash);
    });
  }
  void GiveUnnamed(const std::string& writer) {
    for (const std::string& file : std::exchange(unnamed_, {})) {
      if (const Entry* entry = Find(file); entry && entry->writer.empty()) {
        Note(file, std::string(entry->hashes.back()), writer);
      }
    }
  }
  std::vector<std::string> FilesOf(const std::string& writer) {
    if (const auto time = FileTime(path_); time != time_) Read();
    std::vector<std::string> files;
    for (const auto& [file, entry] : entries_) {
      if (entry.writer == writer) files.push_back(file);
    }
    return files;
  }
  void Note(const std::string& file, const std::string& hash, const std::string& writer) {
    const Entry* known = Find(file);
    if (known && known->hashes.back() == hash && known->writer == writer) return;
    const std::string name = RealPath(file);
    if (Contains(name, "\n")) return;  // it would write lines of its own
    entries_[name].Add(hash, writer);
    if (writer.empty()) unnamed_.push_back(name);
    const FolderLock lock(SettingsFolder());
    AppendToFile(path_, LineOf(name, hash, writer));
    time_ = FileTime(path_);
  }

 private:
  static std::string LineOf(const std::string& file, const std::string& hash, const std::string& writer) {
    return hash + ":" + writer + " " + file + "\n";
  }

  void Read() {
    const FolderLock lock(SettingsFolder());
    entries_.clear();
    const std::string record = ReadFile(path_).value_or("");
    const std::vector<std::string> lines = Lines(record);
    for (const std::string& line : lines) {
      const TextPair entry = SplitAt(line, " "), who = SplitAt(entry.before, ":");
      if (entry.found) entries_[std::string(entry.after)].Add(std::string(who.before), std::string(who.after));
    }
    const size_t gone = std::erase_if(
        entries_, [](const auto& entry) { return !FileExists(entry.first) && !CanComeBack(entry.first); });
    size_t kept = 0;
    for (const auto& [file, entry] : entries_) kept += entry.hashes.size();
    if (gone > 0 || lines.size() > 2 * kept + 100) Shorten();
    time_ = FileTime(path_);
  }

  void Shorten() const {
    std::string record;
    for (const auto& [file, entry] : entries_) {
      for (const std::string& hash : entry.hashes) record += LineOf(file, hash, entry.writer);
    }
    WriteFile(path_, record);
  }

  std::string path_ = SettingsFolder() + "/written";
  std::unordered_map<std::string, Entry> entries_;  // by the file's real name
  std::vector<std::string> unnamed_;                // written here for outlines that had no file yet
  std::optional<int64_t> time_;
};

Record& Written() {
  static Record record;
  return record;
}

std::string WriterOf(const DocumentFile& document) {
  return document.origin.empty() ? "" : Fingerprint(RealPath(document.origin));
}

// Builds in a fresh home have no record: there the file itself says what was written to it.
void Note(const DocumentFile& document, const std::string& file, std::string_view bytes) {
  const std::string hash = HashAsText(bytes);
  Written().Note(file, (IsTrusted(document) ? "" : kStrange) + hash, WriterOf(document));
  if (MarkOf(file) != hash) MarkFile(file, hash);
  if (IsOutlineFileName(file)) PassTrust(document, file);
  NoteFile(file, bytes);
}

// A checkout may have changed the ends of the lines.
bool IsAsWritten(const std::string& file, std::string_view bytes) {
  const Entry* known = Written().Find(file);
  return known &&
         (known->Knows(HashAsText(bytes)) || known->Knows(HashAsText(ConvertLineBreaks(bytes, LineBreak::CrLf))));
}

// What files held when the user agreed to their next replacement, and those that are to be kept.
using Answers = std::unordered_map<std::string, uint64_t>;
Answers& Agreed() {
  static Answers files;
  return files;
}
Answers& Refused() {
  static Answers files;
  return files;
}
// What rows have said in this run.
Answers& SaidByRows() {
  static Answers files;
  return files;
}
bool HoldsStill(const Answers& answers, const std::string& file) {
  const auto known = answers.find(RealPath(file));
  return known != answers.end() && known->second == HashOf(ReadFile(file).value_or(""));
}

// Nobody would miss this text of the file. An empty one can be what a link leads to, to a place that nobody thinks of.
// Who copies a folder copies what was generated there.
bool IsReplaceable(const std::string& file, const std::string& bytes) {
  return (bytes.empty() && !IsLink(file)) || IsAsWritten(file, bytes) || MarkOf(file) == HashAsText(bytes) ||
         IsAgreed(file) || Written().IsCopy(file, HashAsText(bytes));
}

// No more than remarks, like the header of an outline that only keeps an imported source.
bool SaysNothing(const std::string& file, std::string_view bytes) {
  return TokensOf(TextOfFile(file, bytes), GetFileLanguage(file)).code.empty();
}

bool MayOverwrite(const std::string& file, const std::string& old, std::optional<std::string_view> bytes) {
  if (KeepsRefusals::Now() && IsKept(file)) return false;
  const bool isEmptied = bytes && SaysNothing(file, *bytes), isOfRow = HoldsStill(SaidByRows(), file);
  const bool may =
      IsLink(file)
          ? ConfirmOverwrite(file)
          : ConfirmLoss(
                file + (isOfRow ? " は他の項目が書いたものです " : " は他で、または手で書かれています ") +
                    (isEmptied ? "ﾂﾘｰには書き出す内容がありません 空にしますか?" : "上書きしますか?"),
                file + " was written by " + (isOfRow ? "another row" : "someone else or by hand") +
                    (isEmptied ? ", and the outline has nothing to write there. Empty it?" : ". Overwrite it?"));
  Refused()[RealPath(file)] = may ? 0 : HashOf(old);
  if (!may) SayRefused(Deed::Write, file);
  return may;
}

bool Complain(const std::string& file, const std::string& failure) {
  ShowMessageLang(file + " に書き込めません: " + failure, "Can't write " + file + ": " + failure);
  return false;
}

// To where the file led when the user was asked.
bool Write(const DocumentFile& document, const std::string& file, const std::string& target, std::string_view bytes,
           std::string_view old) {
  if (RealPath(file) != target) {
    return Complain(file, Say("ﾘﾝｸが変更されました", "it leads to another place now"));
  }
  const std::string failure = old == bytes && FileSize(target) == bytes.size() ? "" : WriteFile(target, bytes);
  if (!failure.empty()) return Complain(file, failure);
  Agreed().erase(target);
  if (RowsRun::Now()) SaidByRows()[target] = HashOf(bytes);
  return Note(document, target, bytes), true;
}

// Under a name that nothing has, not even a link that leads elsewhere.
bool KeepBeside(const std::string& file, std::string_view bytes) {
  const std::string folder = RealPath(std::string(FolderOf(file)));
  for (int number = 1;; ++number) {
    const std::string copy = file + ".bak" + (number > 1 ? std::to_string(number) : "");
    if (RealPath(copy) != CombinePath(folder, FileNameOf(copy))) continue;
    if (FileExists(copy) && !FileHolds(copy, bytes)) continue;
    const std::string failure = FileExists(copy) ? "" : WriteFile(copy, bytes, file);
    return failure.empty() || Complain(copy, failure);
  }
}

// What the file holds is read again when the user had time to change it.
bool MayTakePlace(const DocumentFile& document, const std::string& file, std::optional<std::string_view> bytes,
                  std::string& old) {
  bool wasAsked = false;
  if (!MayWrite(document, file, &wasAsked, bytes.value_or(""))) return false;
  if (wasAsked) old = ReadFile(file).value_or("");
  if (old == bytes || (IsReplaceable(file, old) && !HoldsStill(SaidByRows(), file))) return true;
  if (Busy::With(Reason::Batch)) return old.empty() || KeepBeside(file, old);  // nobody is there to answer
  return wasAsked || MayOverwrite(file, old, bytes);
}

}  // namespace

bool MayReplace(const DocumentFile& document, const std::string& file, std::optional<std::string_view> bytes) {
  std::string old = ReadFile(file).value_or("");
  return MayTakePlace(document, file, bytes, old);
}

bool HasLostFolder(const DocumentFile& document) {
  return document.savedBytes != 0 && !FolderExists(std::string(FolderOf(document.fileName)));
}

bool WriteGenerated(const DocumentFile& document, const std::string& file, std::string_view bytes, bool makesFolders) {
  const std::string target = RealPath(file);
  std::string old = ReadFile(target).value_or("");
  if (old == bytes && FileSize(target) == bytes.size() && !IsTrusted(document))
    return true;  // and whoever wrote it stays its writer
  const bool isForeign = !old.empty() && !IsReplaceable(target, old), hasReturns = Contains(old, "\r");
  const std::string lines = isForeign && !hasReturns ? ConvertLineBreaks(old, LineBreak::CrLf) : old;
  // It keeps its line ends, and may lack the last.
  if (isForeign && ((lines == bytes && !hasReturns) || lines + "\r\n" == bytes)) return true;
  if (!MayTakePlace(document, file, bytes, old)) return false;
  if (makesFolders && !HasLostFolder(document)) MakeFolders(std::string(FolderOf(target)));
  return Write(document, file, target, bytes, old);
}

bool WriteBesideForeign(const DocumentFile& document, const std::string& file, std::string_view bytes) {
  if (!MayWrite(document, file)) return false;
  const std::string old = ReadFile(file).value_or("");
  if (old != bytes && !IsReplaceable(file, old)) {
    if (IsLink(file) ? !DeleteFile(file) : !KeepBeside(file, old)) return false;
  }
  return Write(document, file, RealPath(file), bytes, old);
}

RowsRun::~RowsRun() {
  if (--depth_ == 0) SaidByRows().clear();
}

ScriptsRun::ScriptsRun(const DocumentFile& document)
    : document_(document), files_(Written().FilesOf(WriterOf(document))) {
  std::erase_if(files_, [](const std::string& file) { return !IsGenerated(file); });
}
ScriptsRun::~ScriptsRun() {
  for (const std::string& file : files_) {
    if (FileExists(file)) NoteWritten(document_, file);
  }
}

void NoteNamed(const DocumentFile& document) { Written().GiveUnnamed(WriterOf(document)); }

void NoteWritten(const DocumentFile& document, const std::string& file) {
  Note(document, file, ReadFile(file).value_or(""));
}

void NoteCopied(const DocumentFile& document, const std::string& from, const std::string& file) {
  if (HasWritten(document, from)) return NoteWritten(document, file);
  NoteWritten({.origin = IsUrl(from) ? "/" + from : from}, file);  // no outline lies there
}

void NoteAgreed(const std::string& file) { Agreed()[RealPath(file)] = HashOf(ReadFile(file).value_or("")); }

bool IsAgreed(const std::string& file) { return HoldsStill(Agreed(), file); }

bool IsKept(const std::string& file) { return HoldsStill(Refused(), file); }

bool IsGenerated(const std::string& file) { return IsAsWritten(file, ReadFile(file).value_or("")); }

bool IsReplaceable(const std::string& file) { return IsReplaceable(file, ReadFile(file).value_or("")); }

bool WasChangedHere(const std::string& file) {
  return !IsReplaceable(file) && (!MarkOf(file).empty() || (Written().Find(file) && !CanComeBack(file)));
}

bool HasWritten(const DocumentFile& document, const std::string& file) {
  const Entry* known = Written().Find(file);
  return known && known->writer == WriterOf(document);
}

bool HoldsStrangeRows(const std::string& file) {
  const Entry* known = Written().Find(file);
  return known && known->hashes.back().starts_with(kStrange);
}

bool DeleteGenerated(const DocumentFile& document, const std::string& file) {
  return HasWritten(document, file) && IsGenerated(file) && !IsLink(file) && DeleteFile(file);
}

std::vector<std::string> FilesWrittenFor(const DocumentFile& document) {
  if (document.origin.empty()) return {};
  const std::string folder(FolderOf(document.fileName)), real = RealPath(folder);
  std::vector<std::string> files;
  for (const std::string& file : Written().FilesOf(WriterOf(document))) {
    if (IsWithin(real, file) && FileExists(file)) files.push_back(folder + file.substr(real.size()));
  }
  std::ranges::sort(files);
  return files;
}
