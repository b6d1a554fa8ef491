#include "settings/written_files.h"

#include <string>
#include <unordered_map>

#include "base/text.h"
#include "platform/files.h"
#include "platform/messages.h"
#include "settings/busy.h"

namespace {

std::string RecordPath() { return SettingsFolder() + "/written"; }

// A line for each time that a file changed: its hash, a blank, its name. The last one counts.
std::unordered_map<std::string, std::string> ReadRecord() {
  std::unordered_map<std::string, std::string> hashes;
  const std::string record = ReadFile(RecordPath()).value_or("");
  const std::vector<std::string> lines = Lines(record);
  for (const std::string& line : lines) {
    const TextPair entry = SplitAt(line, " ");
    if (entry.found) hashes[std::string(entry.after)] = entry.before;
  }
  if (lines.size() > 2 * hashes.size() + 100) {
    std::string shorter;
    for (const auto& [file, hash] : hashes) shorter.append(hash).append(" ").append(file).append("\n");
    WriteFile(RecordPath(), shorter);
  }
  return hashes;
}

std::string HashText(std::string_view bytes) { return std::to_string(HashOf(bytes)); }

}  // namespace

bool MayReplace(const std::string& file, std::string_view bytes, bool isElsewhere) {
  const std::string old = ReadFile(file).value_or("");
  const bool replaces = !old.empty() && old != bytes;
  if (!replaces && !isElsewhere) return true;
  const auto hashes = ReadRecord();
  const auto found = hashes.find(RealPath(file));
  if (found != hashes.end() && (!replaces || found->second == HashText(old))) return true;
  if (Busy::With(Reason::Batch)) {  // nobody is there to answer
    return !isElsewhere && CopyFile(file, file + ".bak").empty();
  }
  if (!replaces) return ConfirmYesNo(file + " に書き込みますか?", "Write " + file + ", outside the document's folder?");
  return ConfirmYesNo(file + " は他で作成されています 上書きしますか?",
                      file + " was written by someone else. Overwrite it?");
}

void NoteWritten(const std::string& file, std::string_view bytes) {
  const std::string hash = HashText(bytes), name = RealPath(file);
  const auto hashes = ReadRecord();
  const auto found = hashes.find(name);
  if (found == hashes.end() || found->second != hash) AppendToFile(RecordPath(), hash + " " + name + "\n");
}
