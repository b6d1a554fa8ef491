#include "document/new_document.h"

#include "base/paths.h"
#include "base/text.h"
#include "document/backups.h"
#include "document/data_file.h"
#include "document/lists/recent_documents.h"
#include "document/load.h"
#include "document/save.h"
#include "document/text_panel.h"
#include "outline/file_names.h"
#include "outline/panes.h"
#include "outline/parts.h"
#include "outline/trust.h"
#include "platform/files.h"
#include "platform/messages.h"
#include "platform/tree_view.h"
#include "settings/busy.h"
#include "settings/caption.h"
#include "settings/command.h"
#include "settings/option.h"
#include "settings/own_files.h"
#include "settings/panels.h"

namespace {

std::string SaveQuestion(const Document& document) {
  if (IsUnnamed(document)) return Say("ツリーが変更されています 名前をつけて保存しますか?", "Save tree with name?");
  return Say(FileExists(document.fileName) ? "ツリーが変更されています 上書き保存しますか?" : "ツリーを保存しますか?",
             "Save changes to " + std::string(FileNameOf(document.fileName)) + "?");
}

// The user's own row says so. One that somebody else wrote doesn't speak for him, nor for a file that holds other rows.
bool MayDelete(const Document& document) {
  const std::string& file = document.fileName;
  if (!FileExists(file) || (IsTrusted(document) && HoldsWhatWasSaved(document))) return true;
  return ConfirmLoss(file + " を削除しますか? 項目 _secret がそれを求めています",
                     "Delete " + file + "? The row _secret asks for that.");
}

// A secret document leaves no trace once another one has taken its place.
struct SecretFiles {
  std::vector<std::string> files;
  explicit SecretFiles(const Document& document) {
    if (!IsSecretDocument(document.tree) || !MayDelete(document)) return;
    files = {document.fileName, GetDataFileName(document.fileName)};
    if (!IsTrusted(document)) return;  // the copies hold what the user wrote before he took such a row in
    for (const std::string& each : CopiesOf(document.fileName))
      files.insert(files.end(), {each, GetDataFileName(each)});
  }
  void Delete() const {
    for (const std::string& file : files) DeleteFile(file);
  }
};

void NewFileCommand(Command& command) {
  Document& document = command.variant == "document" ? MainDocument() : FocusedDocument();
  if (command.variant != "document" && IsTextPanelActive()) {
    if (const CommandBody newText = FindCommand("NewEditFile")) return newText(command);
  }
  if (!CanReplaceDocument(document)) return void(command.ctrl = command.shift = false);  // nothing goes on from here
  const SecretFiles secret(document);
  NewDocument(document, NewFileNameFor(document));
  secret.Delete();
}
const CommandEntry newFileCommand{"NewFileCommand", NewFileCommand};

}  // namespace

bool IsTextPanelActive() {
  const Document& main = MainDocument();
  if (!PaneOf(main).view || PaneOf(main).view->HasFocus() || PaneOf(main).view->IsEditing()) return false;
  const TabPage* page = ActiveTextPage();
  return page && !page->treeName;
}

bool ConfirmSaveTree(Document& document) {
  CommitEdits();
  if (!HoldsUnsavedWork(document)) return true;
  switch (ShowMessageDlg(WithoutControls(SaveQuestion(document)), MessageKind::Warning, Buttons::YesNoCancel)) {
    case Answer::Yes:
      return SaveDocument(document);
    case Answer::No:
      break;
    default:
      return false;
  }
  switch (ShowMessageDlg(Say("本当にツリーを廃棄しますか?", "do you really discard tree?"), MessageKind::Warning,
                         Buttons::YesNoCancel, true)) {
    case Answer::Yes:
      return true;
    case Answer::No:
      return SaveDocument(document);
    default:
      return false;
  }
}

bool CanReplaceDocument(Document& document) {
  if (&document != &MainDocument() || Busy::With(Reason::ReplacingUnasked)) return true;
  CommitEdits();
  return ConfirmSaveTree(document);
}

void NewDocument(Document& document, const std::string& file) {
  const TreeUpdate update(document);
  const bool isMain = &document == &MainDocument();
  {
    const Busy busy(Reason::Loading);
    if (isMain) AppendLogEntry("new file");
    BeginDocument(document, file);
    document.SetModified(false);
    ShowNodeText(document, document.tree.Root());
  }
  if (isMain) UpdateWindowTitle();
}
