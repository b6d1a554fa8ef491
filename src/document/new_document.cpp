#include "document/new_document.h"

#include "base/paths.h"
#include "document/data_file.h"
#include "document/document_state.h"
#include "document/language.h"
#include "document/lists/recent_documents.h"
#include "document/load.h"
#include "document/save.h"
#include "document/save_as.h"
#include "document/text_panel.h"
#include "outline/part_tests.h"
#include "outline/setting_nodes.h"
#include "outline/title.h"
#include "platform/files.h"
#include "platform/messages.h"
#include "platform/tree_view.h"
#include "settings/busy.h"
#include "settings/caption.h"
#include "settings/command.h"
#include "settings/log.h"
#include "settings/option.h"
#include "settings/own_files.h"
#include "settings/panels.h"

namespace {

std::string SaveQuestion(const TreeContext& context) {
  if (IsUnnamed(context)) return Say("ツリーが変更されています 名前をつけて保存しますか?", "Save tree with name?");
  return Say(FileExists(context.fileName) ? "ツリーが変更されています 上書き保存しますか?" : "ツリーを保存しますか?",
             "Save changes to " + std::string(FileNameOf(context.fileName)) + "?");
}

bool SaveChanges(TreeContext& context) { return IsUnnamed(context) ? SaveTreeAs(context) : SaveDocument(); }

// A secret document leaves no trace once another one has taken its place.
struct SecretFiles {
  std::vector<std::string> files;
  explicit SecretFiles(const TreeContext& context) {
    if (!IsSecretDocument(context.tree)) return;
    files = {context.fileName, GetDataFileName(context.fileName)};
    if (option::AutoBackUp) files.push_back(AutoBackupPath());
    if (option::AutoSave) files.push_back(AutoSavePath());
  }
  void Delete() const {
    for (const std::string& file : files) DeleteFile(file);
  }
};

// Commands of the trees act on the text panel while that is what the user works in.
bool IsTextPanelActive() {
  const TreeContext& main = MainTree();
  if (!main.view || main.view->HasFocus() || main.view->IsEditing()) return false;
  const std::string page = ActivePage();
  return page != "WorkPanel" && page != "RefTextPanel" && page != "Work2Panel" && page != "RefText2Panel";
}

void NewFileCommand(Command& command) {
  TreeContext& context = command.variant == "document" ? MainTree() : FindFocusedTree();
  if (command.variant != "document" && IsTextPanelActive()) {
    if (const CommandBody newText = FindCommand("NewEditFile")) return newText(command);
  }
  if (!CanReplaceDocument(context)) return;
  const SecretFiles secret(context);
  NewDocument(context, NewFileNameFor(context));
  secret.Delete();
}
const CommandEntry newFileCommand{"NewFileCommand", NewFileCommand};

}  // namespace

bool ConfirmSaveTree(TreeContext& context, bool askDiscard) {
  CommitEdits();
  if (!context.modified) return true;
  switch (ShowMessageDlg(SaveQuestion(context), MessageKind::Warning, Buttons::YesNoCancel)) {
    case Answer::Yes:
      return SaveChanges(context);
    case Answer::No:
      break;
    default:
      return false;
  }
  if (!askDiscard) return true;
  switch (ShowMessageDlg(Say("本当にツリーを廃棄しますか?", "do you really discard tree?"), MessageKind::Warning,
                         Buttons::YesNoCancel)) {
    case Answer::Yes:
      return true;
    case Answer::No:
      return SaveChanges(context);
    default:
      return false;
  }
}

bool CanReplaceDocument(TreeContext& context) {
  if (&context != &MainTree() || MainDocument.replaceUnasked) return true;
  CommitEdits();
  return context.tree.Count() < 2 || ConfirmSaveTree(context, true);
}

void NewDocument(TreeContext& context, const std::string& file) {
  const TreeUpdate update(context);
  const bool isMain = &context == &MainTree();
  {
    const Busy busy(Reason::Loading);
    if (isMain) {
      ForgetNodeTextEdit();
      MainDocument.linkList = MainDocument.playList = false;
      MainDocument.anonymousClassName.clear();
      MainSource = {};
      ResetDocumentSettings();
      AppendLogEntry("new file");
    }
    if (!file.empty()) SetTreeFileName(context, file);
    context.tree.Clear();
    SetNodeTitle(context.tree.Root(), "root ()");
    context.tree.Root()->rec.srcFirstLine = context.tree.Root()->rec.srcLastLine = -1;
    context.role = {};
    context.modified = false;
    ShowNodeText(context, context.tree.Root());
  }
  if (isMain) UpdateWindowTitle();
}
