// The commands that open the program's own outlines, and the recent and favourite documents.
#include "base/paths.h"
#include "document/document_state.h"
#include "document/document_title.h"
#include "document/lists/recent_documents.h"
#include "document/load.h"
#include "document/new_document.h"
#include "document/open.h"
#include "editing/edit.h"
#include "outline/create_node.h"
#include "outline/file_names.h"
#include "outline/node_tests.h"
#include "outline/node_text.h"
#include "platform/dialogs.h"
#include "platform/files.h"
#include "settings/caption.h"
#include "settings/command.h"
#include "settings/lists.h"
#include "settings/own_files.h"

namespace {

struct FixedOutline {
  std::string_view item, file;
};
constexpr FixedOutline kFixedOutlines[] = {
    {"PopOpenAutoBackup1File", "AutoBackup.pat"},
    {"PopOpenAutoBackup2File", "AutoBackup2.pat"},
    {"PopOpenAutoBackup3File", "AutoBackup3.pat"},
    {"PopOpenAutoSave1File", "AutoSave.pat"},
    {"PopOpenAutoSave2File", "AutoSave2.pat"},
    {"PopOpenAutoSave3File", "AutoSave3.pat"},
    {"OpenBooksFile", "Books.pat"},
    {"OpenColorsFile", "Colors.pat"},
    {"OpenCompileLog", "Compile.log"},
    {"OpenCSSPartsFile", "CSSParts.pat"},
    {"OpenDirFile", "Dir.pat"},
    {"OpenDirToLink", "Dir.pat"},
    {"OpenDirFileToLink", "Dir.pat"},
    {"OpenFiltersFile", "Filters.pat"},
    {"OpenFilters2File", "Filters2.pat"},
    {"OpenFromOutlookFile", "FromOutlook.pat"},
    {"OpenImageTemplateFile2", "ImageFrame.pat"},
    {"OpenIndentStrToEditText", "IndentStrToEditText.pat"},
    {"OpenItemNumberTemplateDefFile", "ItemNumber.pat"},
    {"OpenKeywordLinks", "KeywordLinks.pat"},
    {"OpenLevelDefFile", "Level.pat"},
    {"OpenLinkFile", "Link.pat"},
    {"OpenLinkToLink", "Link.pat"},
    {"OpenLink2File", "Link2.pat"},
    {"OpenLink2ToLink", "Link2.pat"},
    {"OpenLink3ToLink", "Link3.pat"},
    {"OpenMailInfoFile", "MailInfo.pat"},
    {"OpenMemo", "Memo.pat"},
    {"OpenMemo2", "Memo2.pat"},
    {"OpenPartsDirDefFile", "PartsDirs.pat"},
    {"OpenPatternsFile", "Templates.pat"},
    {"OpenPlayListToPlay", "PlayList.pat"},
    {"OpenPlayList2ToPlay", "PlayList2.pat"},
    {"OpenPlugInsFile", "PlugIns.pat"},
    {"OpenProgramsFile", "Programs.pat"},
    {"OpenResponseFile", "Response.pat"},
    {"PopOpenWebLog", "WebLog.pat"},
    {"PopOpenWord", "Word.pat"},
};

// The outline that the nearest "_imageframe" node at or before the selection names.
std::string FindPatternDefFile(const TreeContext& context) {
  for (const Node* node = context.tree.Selected(); node; node = node->Prev()) {
    if (!IsImageFrameNode(node)) continue;
    const std::string file = ResolveBeside(context, ChangeExtension(GetNodeHeadText(node), ".pat"));
    return FileExists(file) ? file : "";
  }
  return {};
}

std::string FixedOutlineOf(const Command& command, const TreeContext& context) {
  const int other = command.ctrl + command.shift;
  if (command.Is("OpenAutoBackupFile") || command.Is("PopOpenAutoBackupFile")) return AutoBackupPath(other);
  if (command.Is("PopOpenAutoSaveFile")) return AutoSavePath(other);
  if (command.Is("OpenImageFrameFile")) return FindPatternDefFile(context);
  if (command.Is("OpenImageTemplateFile")) return CombinePath(FolderOf(context.fileName), "ImageFrame.pat");
  for (const FixedOutline& row : kFixedOutlines) {
    if (command.Is(row.item)) return TemplatePath(row.file);
  }
  return {};
}

void AddListAsNodes(TreeContext& context, const StoredList& list) {
  const TreeUpdate update(context);
  Node* parent = context.tree.Selected();
  for (const StoredEntry& entry : list.entries) CreateNode(Place::LastChild, parent, entry.title, entry.key);
  context.tree.ExpandAll(parent);
  NotifyTreeChanged(context);
}

void OpenFixedOutlineFile(Command& command) {
  TreeContext& context = command.Is("OpenDirFileToLink") ? LinkTree() : FindFocusedTree();
  if (command.Is("OpenLocalFileToLink")) return AddListAsNodes(context, Lists.prevHTMLFiles);
  if (command.Is("OpenURLToLink")) return AddListAsNodes(context, Lists.prevURLs);
  const std::string file = FixedOutlineOf(command, context);
  if (FileExists(file)) {
    OpenFileIntoTree(context, file);
  } else if (!file.empty() && &context == &MainTree() && CanReplaceDocument(context)) {
    NewDocument(context, file);
    context.language = kText;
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
    TreeContext& context = FindFocusedTree();
    OpenFileIntoTree(context, chosen.key, {.index = chosen.position});
    UpdateWindowTitle();
  }
}
const CommandEntry openRecentFileEntry{"OpenRecentFileEntry", OpenRecentFileEntry};

void CurrentFileToPatBookMark(Command& command) {
  std::string title = GetTreeTitle(FindFocusedTree());
  if (command.ctrl) {
    title.insert(0, "* ");
  } else if (command.shift && !AskForTitle(title)) {
    return;
  }
  AddFavoriteTree(MainTree().fileName, title);
}
const CommandEntry currentFileToPatBookMark{"CurrentFileToPatBookMarkClick", CurrentFileToPatBookMark};

void ClearPrevFiles(Command&) { Lists.prevFiles.entries.clear(); }
const CommandEntry clearPrevFiles{"ClearPrevFilesClick", ClearPrevFiles};

}  // namespace
