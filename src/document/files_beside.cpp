#include "document/files_beside.h"

#include <algorithm>
#include <unordered_set>

#include "base/paths.h"
#include "base/regex.h"
#include "outline/file_names.h"
#include "outline/file_text.h"
#include "outline/markup.h"
#include "outline/node_kinds.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/outside_text.h"
#include "outline/parts.h"
#include "outline/trust.h"
#include "platform/files.h"
#include "platform/messages.h"

namespace {

// "a[1].jpg", as browsers name a second copy, is "a.jpg".
std::string NameOfCopy(const std::string& file) {
  static const Regex counter("\\[[^\\]]*\\]\\.");
  return OutsideHead(counter.ReplaceFirst(FileNameOf(file), "."));
}

// A file that was dropped on the outline or captured for it, not one that a folder's row names where it is.
bool IsBrought(const Node* node, const std::string& file) {
  if (!IsPartNode(node) || IsAbsolutePath(GetNodeHeadText(node))) return false;
  return (IsInlineNode(node) || IsImagePartNode(node)) && FileExists(file) && IsPageFile(file);
}

// The user brought these himself, whatever else the outline holds.
std::unordered_set<std::string>& Dropped() {
  static std::unordered_set<std::string> files;
  return files;
}

// Gives the copy, "sea2.jpg" beside another "sea.jpg". Nothing after a message.
std::optional<std::string> CopyBeside(const Document& document, const std::string& file) {
  const std::string folder(FolderOf(document.fileName)), name = NameOfCopy(file);
  if (CombinePath(folder, name) == file) return file;
  const std::string copy = CombinePath(folder, NameAmongOthers(folder, name, ReadFile(file).value_or("")));
  if (FileExists(copy)) return copy;
  if (!Dropped().contains(file) && !MayWrite(document, copy)) return std::nullopt;
  const std::string error = CopyFile(file, copy);
  if (error.empty()) return copy;
  return ShowMessageLang(copy, copy, "\n" + error), std::nullopt;
}

}  // namespace

bool IsPageFile(const std::string& file) {
  constexpr ExtensionSet IsOther{".css", ".swf", ".zip", ".mov"};
  return IsPictureOrMediaFileName(file) || IsVrmlFileName(file) || IsOther(file) ||
         !HoldsText(ReadFile(file).value_or(""));
}

std::optional<std::string> PlaceOfDropped(const Document& document, const std::string& file) {
  if (!IsUnnamed(document)) return CopyBeside(document, file);
  Dropped().insert(file);
  return file;
}

std::vector<BroughtFile> FilesBroughtTo(const Document& document) {
  std::vector<BroughtFile> files;
  for (Node* node = document.tree.Root()->Next(); node; node = node->Next()) {
    const std::string file = IsPartNode(node) ? ResolveBeside(document, GetNodeHeadText(node)) : std::string();
    if (!file.empty() && IsBrought(node, file)) files.push_back({node, file});
  }
  return files;
}

void BringBeside(Document& document, const std::vector<BroughtFile>& files, std::vector<RenamedNode>& renamed) {
  const std::string folder(FolderOf(document.fileName));
  const KeptElsewhere kept;  // nothing but a name changes
  for (const auto& [node, file] : files) {
    if (!FolderExists(folder) && !MakeFolders(folder)) return;  // whoever saves there tells it
    const auto copy = CopyBeside(document, file);
    if (!copy) return;
    if (std::ranges::none_of(renamed, [&](const RenamedNode& each) { return each.node == node; })) {
      renamed.push_back({node, {node->title, node->text}});
    }
    SetNodeHead(node, std::string(FileNameOf(*copy)));
  }
}
