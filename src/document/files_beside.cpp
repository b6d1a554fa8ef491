#include "document/files_beside.h"

#include <algorithm>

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
#include "outline/written_files.h"
#include "platform/files.h"
#include "platform/messages.h"

namespace {

// "a[1].jpg", as browsers name a second copy, is "a.jpg".
std::string NameOfCopy(const std::string& file) {
  static const Regex counter("\\[[^\\]]*\\]\\.");
  return OutsideHead(counter.ReplaceFirst(FileNameOf(file), "."));
}

// What came with a mail and is no picture of a page; a text stands there itself.
bool IsAttachment(const Node* node) {
  return NodeNamed{"_attached"}(node) && !Contains(node->text, kLineMark) && GetNodeHeadText(node) != kPlainText;
}
std::string NameIn(const Node* node) { return IsAttachment(node) ? GetNodeBodyText(node) : GetNodeHeadText(node); }

// One that lies beside the outline or leads on from there, not one that a folder's row names where it is.
bool IsBrought(const Node* node, const std::string& file) {
  if (IsAbsolutePath(NameIn(node)) || !FileExists(file)) return false;
  return IsAttachment(node) || ((IsInlineNode(node) || IsImagePartNode(node)) && IsPageFile(file));
}

const DroppedFile* FindDropped(const Document& document, const Node* row) {
  const auto found = std::ranges::find_if(document.dropped, [&](const DroppedFile& each) { return each.row == row; });
  return found != document.dropped.end() && found->head == GetNodeHeadText(row) ? &*found : nullptr;
}

}  // namespace

bool IsPageFile(const std::string& file) {
  constexpr ExtensionSet IsOther{".css", ".swf", ".zip", ".mov"};
  return IsPictureOrMediaFileName(file) || IsVrmlFileName(file) || IsOther(file) || !IsTextFile(file);
}

std::optional<std::string> CopyBeside(const Document& document, const std::string& file, bool isAgreed) {
  const std::string folder(FolderOf(document.fileName)), name = NameOfCopy(file);
  if (CombinePath(folder, name) == file) return file;
  const std::string copy = CombinePath(folder, NameAmongOthers(folder, name, ReadFile(file).value_or("")));
  if (FileExists(copy)) return copy;
  if (!isAgreed && !MayWrite(document, copy)) return std::nullopt;
  const std::string error = CopyFile(file, copy);
  if (error.empty()) return copy;
  return ShowMessageLang(copy, copy, "\n" + error), std::nullopt;
}

void NoteDropped(Node* row, const std::string& file) {
  std::vector<DroppedFile>& dropped = DocumentOf(row).dropped;
  std::erase_if(dropped, [](const DroppedFile& each) { return !each.row; });
  dropped.push_back({row, GetNodeHeadText(row), file});
}

std::vector<BroughtFile> FilesBroughtTo(const Document& document) {
  std::vector<BroughtFile> files;
  for (Node* node = document.tree.Root()->Next(); node; node = node->Next()) {
    if (!IsPartNode(node) && !IsAttachment(node)) continue;
    const DroppedFile* dropped = FindDropped(document, node);
    const std::string file = dropped ? dropped->file : ResolveBeside(document, NameIn(node));
    if (!(dropped ? FileExists(file) : IsBrought(node, file))) continue;
    files.push_back({node, file, dropped || HasWritten(document, file)});
  }
  return files;
}

void BringBeside(Document& document, const std::vector<BroughtFile>& files, std::vector<RenamedNode>& renamed) {
  const std::string folder(FolderOf(document.fileName));
  const KeptElsewhere kept;  // nothing but a name changes
  for (const auto& [node, file, isUsers] : files) {
    if (!FolderExists(folder) && !MakeFolders(folder)) return;  // whoever saves there tells it
    if (!isUsers && !MayRead(document, file)) continue;         // its row may be a stranger's
    const auto copy = CopyBeside(document, file, isUsers);
    if (!copy && isUsers) return;  // the disk is full
    if (!copy) continue;
    if (std::ranges::none_of(renamed, [&](const RenamedNode& each) { return each.node == node; })) {
      renamed.push_back({node, {node->title, node->text}});
    }
    const std::string name(FileNameOf(*copy));
    IsAttachment(node) ? SetNodeBody(node, name) : SetNodeHead(node, name);
  }
}
