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

constexpr ExtensionSet IsCompiled{".class", ".dll", ".exe", ".jar", ".pyc", ".pyd", ".so"};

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

// What the script may load: programs, and whatever it names beside a word for that.
std::vector<std::string> LoadableIn(const std::string& folder, const std::string& script) {
  constexpr int kLevels = 3;
  size_t left = 20'000;
  Files files;
  Collect(folder, kLevels, left, files);
  std::string lines = LoadingLines(ReadFile(script).value_or(""));
  for (const std::string& file : files.loaded) {  // whole libraries would take long
    if (file != script && FolderOf(file) == folder && !IsCompiled(file))
      lines += LoadingLines(ReadFile(file).value_or(""));
  }
  std::erase_if(files.others, [&](const std::string& file) { return !Contains(lines, FileNameOf(file)); });
  files.loaded.insert(files.loaded.end(), files.others.begin(), files.others.end());
  std::erase_if(files.loaded, [&](const std::string& file) { return file == script || !FileExists(file); });
  return files.loaded;
}

}  // namespace

std::string LoadableFiles(const std::string& script) {
  std::string result;
  for (const std::string& file : LoadableIn(std::string(FolderOf(script)), script)) {
    if (IsGenerated(file)) continue;
    const std::string fingerprint = FingerprintAsItCame(file, ReadFile(file).value_or(""));
    if (!fingerprint.empty()) result += "\n" + fingerprint + " " + file;
  }
  return result;
}

void NoteWhatChanges(const std::string& folder, const std::string& script, const std::function<void()>& run) {
  if (folder.empty()) return run();
  std::unordered_map<std::string, std::optional<int64_t>> times;
  for (const std::string& file : LoadableIn(folder, script)) times[file] = FileTime(file);
  run();
  for (const std::string& file : LoadableIn(folder, script)) {
    const auto before = times.find(file);
    const bool isSame = before != times.end() && before->second == FileTime(file);
    if (!isSame) NoteWritten(file, ReadFile(file).value_or(""));
  }
}
