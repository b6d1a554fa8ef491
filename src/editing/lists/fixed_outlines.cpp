// The commands that open the program's own outlines, and the recent and favourite documents.
#include <ranges>

#include "base/paths.h"
#include "document/document_title.h"
#include "document/file_questions.h"
#include "document/lists/recent_documents.h"
#include "document/load.h"
#include "document/new_document.h"
#include "document/open.h"
#include "editing/edit.h"
#include "outline/file_names.h"
#include "outline/node_kinds.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/outside_text.h"
#include "outline/panes.h"
#include "platform/files.h"
#include "platform/toolkit.h"
#include "settings/caption.h"
#include "settings/command.h"
#include "settings/lists.h"
#include "settings/own_files.h"

namespace {

// The outline that the nearest "_imageframe" node at or before the selection names.
std::string FindPatternDefFile(const Document& document) {
  for (const Node* node = document.tree.Selected(); node; node = node->Prev()) {
    if (!IsImageFrameNode(node)) continue;
    const std::string file = ResolveBeside(document, ChangeExtension(GetNodeHeadText(node), ".pat"));
    return FileExists(file) ? file : "";
  }
  return {};
}

std::string FixedOutlineOf(const Command& command, const Document& document) {
  const int other = command.ctrl + command.shift;
  if (command.variant == "own-backup") return AutoBackupPath(other);
  if (command.variant == "own-save") return AutoSavePath(other);
  if (command.variant == "image-frame") return FindPatternDefFile(document);
  if (command.variant == "document-frame") return CombinePath(FolderOf(document.fileName), "ImageFrame.pat");
  return TemplatePath(command.variant == "side-dirs" ? "Dir.pat" : command.variant);
}

void AddListAsNodes(Document& document, const StoredList& list) {
  const TreeUpdate update(document);
  Node* parent = document.tree.Selected();
  for (const StoredEntry& entry : list.entries) {
    CreateNode(Place::LastChild, parent, OutsideTitle(entry.title, "page"), entry.key);
  }
  document.tree.ExpandAll(parent);
  NotifyTreeChanged(document);
}

void OpenFixedOutlineFile(Command& command) {
  Document& document = command.variant == "side-dirs" ? LinkDocument() : FocusedDocument();
  if (command.variant == "visited-files") return AddListAsNodes(document, Lists.prevHTMLFiles);
  if (command.variant == "visited-pages") return AddListAsNodes(document, Lists.prevURLs);
  const std::string file = FixedOutlineOf(command, document);
  if (FileExists(file)) {
    OpenFileIntoTree(document, file);
  } else if (!file.empty() && &document == &MainDocument() && CanReplaceDocument(document)) {
    NewDocument(document, file);
    document.language = kText;
  }
  UpdateWindowTitle();
}
const CommandEntry openFixedOutlineFile{"OpenFixedOutlineFile", OpenFixedOutlineFile};

void OpenRecentFileEntry(Command& command) {
  StoredEntry* entry = ListEntryOf(command, Lists.prevFiles);
  if (!entry) return;
  const StoredEntry chosen = *entry;
  if (command.shift) {
    AddFavoriteTree(chosen.key, chosen.title);
  } else if (ConfirmExists(chosen.key)) {
    Document& document = FocusedDocument();
    OpenFileIntoTree(document, chosen.key, {.index = chosen.position});
    UpdateWindowTitle();
  }
}
const CommandEntry openRecentFileEntry{"OpenRecentFileEntry", OpenRecentFileEntry};

void CurrentFileToPatBookMark(Command& command) {
  std::string title = GetTreeTitle(FocusedDocument());
  if (command.ctrl) {
    title.insert(0, "* ");
  } else if (command.shift && !AskForTitle(title)) {
    return;
  }
  AddFavoriteTree(MainDocument().fileName, title);
}
const CommandEntry currentFileToPatBookMark{"CurrentFileToPatBookMark", CurrentFileToPatBookMark};

// The outlines of a folder become recent ones, the first of them the newest.
void RegisterPatFilesOfFolder(Command& command) {
  const std::string folder = command.value.empty() ? SelectFolder() : command.value;
  if (folder.empty()) return;
  const BusyCursor busy;
  const std::vector<FolderEntry> entries = ListFolder(folder);
  for (const FolderEntry& each : std::views::reverse(entries)) {
    if (!each.isFolder && IsPatFileName(each.name)) {
      Lists.prevFiles.Add({.key = CombinePath(folder, each.name), .stamp = NextMySeq()});
    }
  }
}
const CommandEntry registerPatFilesOfFolder{"RegisterPatFilesOfFolder", RegisterPatFilesOfFolder};

void ClearPrevFiles(Command&) { Lists.prevFiles.entries.clear(); }
const CommandEntry clearPrevFiles{"ClearPrevFiles", ClearPrevFiles};

}  // namespace
