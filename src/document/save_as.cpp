#include "document/save_as.h"

#include "base/dates.h"
#include "base/paths.h"
#include "document/backups.h"
#include "document/data_file.h"
#include "document/file_questions.h"
#include "document/higher_folders.h"
#include "document/lists/recent_documents.h"
#include "document/load.h"
#include "document/new_document.h"
#include "document/revision_header.h"
#include "document/save.h"
#include "document/text_panel.h"
#include "outline/file_names.h"
#include "outline/markup.h"
#include "outline/moved_names.h"
#include "outline/node_kinds.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/outline_text.h"
#include "outline/panes.h"
#include "outline/parts.h"
#include "outline/program_name.h"
#include "outline/setting_nodes.h"
#include "platform/clock.h"
#include "platform/dialogs.h"
#include "platform/files.h"
#include "platform/messages.h"
#include "settings/app_info.h"
#include "settings/busy.h"
#include "settings/caption.h"
#include "settings/command.h"
#include "settings/lists.h"

namespace {

// An opened copy goes where its outline is. Any other unnamed document is called as its program would be.
std::string ProposedName(const Document& document) {
  const bool isNew = IsUnnamed(document);
  const std::string origin = OriginOf(document).fileName;
  if (isNew && origin != document.fileName && !IsNewFileName(origin)) return std::string(FileNameOf(origin));
  if (isNew && (!IsNewFileName(document.fileName) || document.tree.Count() < 2)) return {};
  std::string name = GetProgramBaseName(document);
  if (name.starts_with('.')) name.erase(0, 1);
  if (name.empty()) return isNew ? std::string() : GetDocumentBaseName(document);
  const std::string_view valid = ValidFileNamePart(name);
  return std::string(valid.empty() ? "dummy" : valid);
}

// Gives a document its old name and text back unless the new ones came to stay.
class Renaming {
 public:
  explicit Renaming(Document& document)
      : document_(document), file_(document), rootText_(document.tree.Root()->text), modified_(document.Modified()) {}
  ~Renaming() {
    if (kept_) return;
    SetDocumentFile(document_, file_);
    const KeptElsewhere kept;  // the text of a moment
    UndoMove(renamed_);
    SetNodeText(document_.tree.Root(), rootText_);
    document_.SetModified(modified_);
  }
  void Keep() {
    kept_ = true;
    if (!renamed_.empty()) ShowNodeText(document_, document_.tree.Selected());
  }

  void MoveTo(const std::string& file) { renamed_ = MoveTree(document_, file); }

 private:
  Document& document_;
  DocumentFile file_;
  std::string rootText_;
  bool modified_;
  std::vector<RenamedNode> renamed_;
  bool kept_ = false;
};

void SaveWithName(Command& command) {
  if (command.variant.empty() && IsTextPanelActive()) {
    if (const CommandBody saveText = FindCommand("SaveMemoAsCommand")) return saveText(command);
  }
  Document& document = FocusedDocument();
  SaveAsRequest request;
  if (command.ctrl || command.shift) request.folder = FolderOf(GetActiveDocumentFileName());
  const bool toUpdate = command.variant == "update";
  if (command.variant == "server1") request.folder = Lists.serverDirs.Current();
  if (command.variant == "server2") request.folder = Lists.serverDir2s.Current();
  if (command.variant == "template") {
    request.folder = TemplatesFolder();
    if (&document == &LinkDocument() || MainDocument().linkList) request.name = "Link.pat";
    if (&document != &LinkDocument() && MainDocument().playList) request.name = "PlayList.pat";
    MainDocument().linkList = MainDocument().playList = false;
  }
  if (command.variant == "first-path" && document.tree.Count() > 1) {
    const std::string path = GetNodeBodyText(document.tree.At(1));
    if (IsAbsolutePath(path)) {
      request.folder = FolderOf(path);
      request.name = BaseNameOf(path);
    }
  }
  if (toUpdate) {
    if (!CanReplaceDocument(document)) return;
    request.forUpdate = true;
    request.title = Say("ﾊﾟｰﾄ/ﾘﾝｸ定義部を除き 名前を付けて保存", "Save As deleting part/link def");
  }
  if (!SaveTreeAs(document, request)) {
    command.shift = false;  // no other command goes on from here
  } else if (toUpdate) {
    RemovePatBookMark(document.fileName);
  }
  UpdateWindowTitle();
}
const CommandEntry saveWithName{"SaveWithName", SaveWithName};

void DeleteChildren(Node* node) {
  while (node->HasChildren()) node->Owner().Delete(node->LastChild());
}

// Takes out the notes, the copy targets and the nodes that come from other files, for a document that others build on.
void PrepareTreeForUpdateSave(Document& document) {
  const Busy busy(Reason::Deleting);
  const TreeUpdate update(document);
  for (Node* node = document.tree.Root()->FirstChild(); node;) {
    Node* behind = node->NextOutside();
    if (IsLastUpdateNode(node)) {
      SetNodeHead(node,
                  FormatDate(Now(), Lists.dateFormatToMemo2s.Current() + " " + Lists.timeFormatToMemo2s.Current()));
      node = behind;
      continue;
    }
    if (IsNoteNode(node) || IsCopyNode(node)) {
      document.tree.Delete(node);
      node = behind;
      continue;
    }
    if (IsProtectedNode(node) && node->HasChildren()) {
      std::string head = GetNodeHeadText(node);
      if (IsFolderNode(node)) {
        DeleteChildren(node);
      } else if (IsPartNode(node) && (HasExtension(head, ".pat") || HasExtension(head, ".css"))) {
        if (IsExtensionAlone(head)) head.insert(0, BaseNameOf(document.fileName));
        DeleteChildren(node);
        SetNodeHead(node, head);
      }
    }
    node = node->Next();
  }
}

}  // namespace

std::string FolderToSaveIn(const Document& document) {
  const std::string origin = OriginOf(document).fileName, folder(FolderOf(origin));
  if (!IsUnnamed(document) || !IsNewFileName(origin)) return folder;
  // Beside the source that it was made of, whose name it gets and whose includes it needs.
  if (!document.convertedTextFile.empty()) return std::string(FolderOf(document.convertedTextFile));
  return folder == TemplatesFolder() ? DocumentsFolder() : folder;
}

bool SaveTreeAs(Document& document, const SaveAsRequest& request) {
  CommitEdits();
  std::string chosen = CombinePath(request.folder, request.name);
  if (request.ask) {
    FileDialog dialog{
        .title = request.title.empty() ? Say("名前を付けて保存", "Save As") : request.title,
        .folder = request.folder.empty() ? FolderToSaveIn(document) : request.folder,
        .name = request.name.empty() ? ProposedName(document) : request.name,
        .filter = GetPatFileFilter(&document != &MainDocument()),
        .extension = IsDataFlowDocument() ? ".dfl" : ".pat",
    };
    const std::optional<std::string> answer = AskSaveFile(dialog);
    if (!answer || answer->empty()) return false;
    chosen = CombinePath(dialog.folder, *answer);
  }

  const std::string before = OriginOf(document).fileName;
  Renaming renaming(document);
  const std::string file = OutlineFileName(chosen);
  // A dialog asked about the chosen name, and knows nothing of what others saved meanwhile.
  const bool isOwn = file == document.fileName && document.savedBytes != 0;
  if (isOwn ? !ConfirmUnchanged(document) : (!request.ask || file != chosen) && !ConfirmOverwrite(file)) return false;

  const Busy busy(Reason::Saving);
  const std::string whole = request.forUpdate ? WriteTreeText(document.tree.Root()) : std::string();
  if (request.forUpdate) PrepareTreeForUpdateSave(document);
  renaming.MoveTo(file);
  if (Higher().leadTopicsOn) Higher().leadTopicsOn(document);
  StampRootFileHeader(document, ChangeExtension(file, GetSrcExtension(document)));
  const uint64_t bytes = SaveTreeToFile(document, file);
  if (!bytes) {
    if (request.forUpdate) {
      document.tree.Clear();
      InsertTabbedText(Place::LastChild, document.tree.Root(), whole);
    }
    return false;
  }
  renaming.Keep();
  SaveDataFile(document);
  NoteSaved(document, bytes);
  if (&document == &MainDocument()) RenameOrigin(before, file);
  ReadDocumentRole(document);
  AddToPrevFiles(document, file);
  if (file != chosen && HasKnownExtension(chosen)) {
    AddRecentFile(chosen, 0);
    Higher().convertTo(document, file, chosen);
  }
  if (document.tree.Selected() == document.tree.Root()) ShowNodeText(document, document.tree.Root());
  return true;
}
