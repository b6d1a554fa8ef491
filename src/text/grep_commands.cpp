// Searching files for a text. What is found becomes a branch of an outline: the pattern, the files, their lines.
#include <chrono>

#include "base/paths.h"
#include "base/text.h"
#include "document/file_questions.h"
#include "editing/edit.h"
#include "editing/search/typed_pattern.h"
#include "outline/document.h"
#include "outline/file_names.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/outline_text.h"
#include "outline/panes.h"
#include "outline/shown_rows.h"
#include "platform/download.h"
#include "platform/files.h"
#include "platform/messages.h"
#include "platform/worker.h"
#include "settings/caption.h"
#include "settings/command.h"
#include "settings/lists.h"
#include "settings/panels.h"
#include "settings/prompts.h"
#include "text/grep.h"

namespace {

constexpr size_t kMostHits = 500;

struct FileHits {
  std::string file;
  std::vector<GrepHit> hits;
};
struct GrepResult {
  std::vector<FileHits> files;
  size_t count = 0;  // more than the most: there would be more
};

std::vector<GrepHit> GrepFile(const std::string& file, const Regex& pattern, size_t limit, const WorkerRun& run) {
  if (IsUrl(file)) return GrepText(FetchUrlText(file, [&] { return !run.Go(); }).value_or(""), pattern, limit);
  constexpr size_t kPiece = 4 << 20;
  const auto next = [&, from = uint64_t{0}]() mutable {
    const std::string piece = run.Go() ? ReadPiece(file, from, kPiece) : std::string();
    from += piece.size();
    return piece;
  };
  return GrepPieces(next, pattern, limit, file);
}

// The rows of an earlier search, saved with their outline, are nothing to find: what was searched for, above the first
// file, and the lines there.
bool IsFoundBefore(const GrepHit& hit, const std::string& typed) {
  const std::vector<std::string> record = Split(hit.record, "\n");
  const bool isGroup = Trim(record[0]) == typed + " ()" && record.size() > 5 && Trim(record[5]).starts_with("() // ");
  // "12 () //  %% plums", a rule, and that line again between its neighbours.
  const NodeLine row = SplitOutlineLine(Trim(record[0]));
  const std::string text = BodyOfText(row.text), rule = EncodeLineBreaks("\n-----\n");
  bool isHit = false;
  for (size_t at = 0; !isHit && (at = text.find(rule, at + 1)) != text.npos;)
    isHit = text.ends_with("...") || text.find(text.substr(0, at), at) != text.npos;
  return isGroup || (isHit && ToNumber(SplitAt(row.title, " ").before));
}

GrepResult GrepFiles(const std::vector<std::string>& files, const std::string& typed, const Regex& pattern,
                     WorkerRun& run) {
  using Clock = std::chrono::steady_clock;
  GrepResult result;
  Clock::time_point shown;
  for (size_t i = 0; i < files.size() && run.Go() && result.count <= kMostHits; ++i) {
    if (const auto now = Clock::now(); now - shown > std::chrono::milliseconds(100)) {
      shown = now;
      const std::string found = std::to_string(result.count);
      ShowProgress({.done = i,
                    .count = files.size(),
                    .japanese = typed + " を grep 中... " + found + "件検出 ",
                    .english = "Grepping " + typed + "... " + found + " found ",
                    .file = files[i]});
    }
    std::vector<GrepHit> hits = GrepFile(files[i], pattern, kMostHits + 1 - result.count, run);
    std::erase_if(hits, [&](const GrepHit& hit) { return IsFoundBefore(hit, typed); });
    result.count += hits.size();
    if (result.count > kMostHits) hits.pop_back();
    if (!hits.empty()) result.files.push_back({files[i], std::move(hits)});
  }
  return result;
}

GrepResult GrepTyped(const std::vector<std::string>& files, const std::string& typed, WorkerRun& run) {
  GrepResult result;
  const auto find = [&](const std::string& pattern) {
    result = GrepFiles(files, typed, Regex(pattern, Case::Ignore), run);
    return !result.files.empty();
  };
  const std::string pattern = TypedPattern(typed, {.holds = find});
  if (result.files.empty() && run.Go()) find(pattern);
  return result;
}

void InsertResult(Document& document, const std::string& pattern, const GrepResult& result) {
  if (result.files.empty()) return;
  const TreeEdit edit(document, Reason::Inserting);
  Node* root = document.tree.Root();
  Node* group = CreateNode(Place::LastChild, root, pattern + " ()");
  for (const FileHits& each : result.files) {
    Node* file = CreateNode(Place::LastChild, group, " ()", std::string(kHeadBodySeparator) + each.file);
    for (const GrepHit& hit : each.hits) {
      CreateNode(Place::LastChild, file, std::to_string(hit.line) + " ()",
                 std::string(kHeadBodySeparator) + EncodeLineBreaks(hit.record));
    }
    SetExpanded(file, true);
  }
  if (result.count > kMostHits) CreateNode(Place::After, group, "... ()");
  SetExpanded(group, true);
  SetExpanded(root, true);
}

void Grep(Document& document, const std::string& pattern, const std::vector<std::string>& files) {
  if (pattern.empty()) return;
  GrepResult result;
  WorkerRun::WithAbortBox(pattern, [&](WorkerRun& run) { result = GrepTyped(files, pattern, run); });
  InsertResult(document, pattern, result);
  UpdateWindowTitle();
  ReportSearch(!result.files.empty());
}

// --- Folders

void GrepFolder(Document& document, const std::string& folder) {
  if (!FolderExists(folder)) return;
  if (!AskForList(Say("grep する文字列", "String to grep"), Lists.grepStrs, 300)) return;
  std::vector<std::string> files;
  for (const FolderEntry& entry : ListFolder(folder)) {
    if (!entry.isFolder && IsGreppable(entry.name)) files.push_back(CombinePath(folder, entry.name));
  }
  Lists.greppedFolderNames.Add({.key = folder, .stamp = NextMySeq()});
  Grep(document, Lists.grepStrs.Current(), files);
  if (PaneOf(document).page) ActivatePage(PaneOf(document).page->name);
}

Document& TargetOf(const Command& command) { return command.ctrl || command.shift ? WorkDocument() : MainDocument(); }

void GrepFolderCommand(Command& command) {
  Document& target = TargetOf(command);
  GrepFolder(target, command.variant == "chosen" ? SelectFolder() : std::string(FolderOf(MainDocument().fileName)));
}
const CommandEntry grepFolderCommand{"GrepFolderCommand", GrepFolderCommand};

void GrepFolderAgain(Command& command) { GrepFolder(TargetOf(command), command.value); }
const CommandEntry grepFolderAgain{"GrepFolderAgain", GrepFolderAgain};

// --- The files that the nodes of the link tree name

void GrepListedFiles(Command& command) {
  const Tree& links = LinkDocument().tree;
  if (links.Count() < 2) return;
  const auto pattern = AskForText(Say("grep する文字列", "String to grep"), "", &Lists.grepStrs, 400);
  if (!pattern) return;
  const Node* node = links.Root()->Next();
  const Node* end = nullptr;
  if (command.variant == "one") {
    if (links.Selected()->Parent()) node = links.Selected();
    end = node->Next();
  }
  std::vector<std::string> files;
  for (; node && node != end; node = node->Next()) {
    const std::string file = GetNodeBodyText(node);
    if (file.empty() || !IsGreppableLink(file)) continue;
    files.push_back(IsUrl(file) ? file : ResolveBeside(LinkDocument(), file));
  }
  Grep(MainDocument(), *pattern, files);
}
const CommandEntry grepListedFiles{"GrepListedFiles", GrepListedFiles};

}  // namespace
