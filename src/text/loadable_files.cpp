#include "text/loadable_files.h"

#include <cstdint>
#include <optional>
#include <unordered_map>
#include <vector>

#include "base/paths.h"
#include "base/regex.h"
#include "base/text.h"
#include "outline/file_names.h"
#include "platform/files.h"
#include "settings/written_files.h"

namespace {

constexpr ExtensionSet IsLoaded{".al", ".bash", ".class", ".dll", ".exe", ".inc", ".jar", ".ph", ".php", ".pl",
                                ".pm", ".py",   ".pyc",   ".pyd", ".pyw", ".rb",  ".rbw", ".sh", ".so"};

struct Files {
  std::vector<std::string> loaded, others;
};

// Folders that stand deeper, or behind tens of thousands of files, hold no program of a few scripts.
void Collect(const std::string& folder, int levels, size_t& left, Files& files) {
  std::vector<std::string> folders;  // after the files that stand beside the script
  for (const FolderEntry& entry : ListFolder(folder)) {
    if (left == 0) return;
    --left;
    const std::string path = CombinePath(folder, entry.name);
    if (!entry.isFolder) {
      (IsLoaded(entry.name) ? files.loaded : files.others).push_back(path);
    } else if (levels > 0 && !entry.name.starts_with('.') && entry.name != "__pycache__") {
      folders.push_back(path);
    }
  }
  for (const std::string& each : folders) Collect(each, levels - 1, left, files);
}

std::string LoadingLines(const std::string& text) {
  static const Regex kLoads(
      "(^|[^a-zA-Z0-9_])(do|require|require_relative|load|source|import|exec|execfile|eval|system|popen|"
      "subprocess)"
      "([^a-zA-Z0-9_]|$)|^[ \t]*\\.[ \t]");
  std::string result;
  for (const std::string& line : Lines(text)) {
    if (kLoads.Find(line)) result += line + "\n";
  }
  return result;
}

Files FilesIn(const std::string& folder) {
  constexpr int kLevels = 3;
  size_t left = 20'000;
  Files files;
  Collect(folder, kLevels, left, files);
  return files;
}

}  // namespace

std::string LoadableFiles(const std::string& script) {
  const Files files = FilesIn(std::string(FolderOf(script)));
  std::string result, lines = LoadingLines(ReadFile(script).value_or(""));
  const auto add = [&](const std::string& file, const std::string& bytes) {
    result += "\n" + Fingerprint(bytes) + " " + file;
  };
  for (const std::string& file : files.loaded) {
    if (file == script || !FileExists(file) || IsGenerated(file)) continue;
    const std::string bytes = ReadFile(file).value_or("");
    if (FolderOf(file) == FolderOf(script)) lines += LoadingLines(bytes);  // whole libraries would take long
    add(file, bytes);
  }
  for (const std::string& file : files.others) {
    if (Contains(lines, FileNameOf(file)) && FileExists(file) && !IsGenerated(file))
      add(file, ReadFile(file).value_or(""));
  }
  return result;
}

void NoteWhatChanges(const std::string& folder, const std::string& script, const std::function<void()>& run) {
  if (folder.empty()) return run();
  std::unordered_map<std::string, std::optional<int64_t>> times;
  for (const std::string& file : FilesIn(folder).loaded) times[file] = FileTime(file);
  run();
  for (const std::string& file : FilesIn(folder).loaded) {
    const auto before = times.find(file);
    const bool isSame = before != times.end() && before->second == FileTime(file);
    if (!isSame && file != script) NoteWritten(file, ReadFile(file).value_or(""));
  }
}
