#include "document/save.h"

#include <utility>

#include "base/encoding.h"
#include "base/paths.h"
#include "document/data_file.h"
#include "document/document_state.h"
#include "document/file_questions.h"
#include "document/lists/recent_documents.h"
#include "document/revision_header.h"
#include "document/save_as.h"
#include "document/text_panel.h"
#include "outline/file_names.h"
#include "outline/outline_text.h"
#include "outline/setting_nodes.h"
#include "platform/files.h"
#include "platform/messages.h"
#include "settings/busy.h"
#include "settings/caption.h"
#include "settings/command.h"
#include "settings/log.h"
#include "settings/option.h"
#include "settings/own_files.h"

namespace {

int editEvents = 0;  // since the last backup

std::string KeepCopy(const std::string& from, const std::string& to) {
  return FileExists(from) ? CopyFile(from, to) : std::string();
}

// As many older copies as the document asks for.
bool BackupBeforeSave(const Document& document) {
  const std::string& file = document.fileName;
  const std::string bak = ChangeExtension(file, ".bak");
  const bool one = file == TemplatePath("Memo.pat") || FindSettingNode(document.tree, "_backup", false);
  if (!one) {
    if (!FindSettingNode(document.tree, "_backup2", false)) return true;
    const std::string bk2 = ChangeExtension(file, ".bk2");
    if (!ConfirmWritten(bk2, KeepCopy(bak, bk2))) return false;
  }
  return ConfirmWritten(bak, KeepCopy(file, bak));
}

// Beside the document, which stays as it is.
void WriteCopy(const std::string& file) {
  const Document& document = MainDocument();
  if (Busy::WithAny() || !FileExists(document.fileName) || document.tree.Count() < 2) return;
  CommitNodeTextEdit();
  const Busy busy(Reason::Saving);
  const bool isNew = !FileExists(file);
  const std::string error = WriteFile(file, TextToFile(WriteTreeText(document.tree.Root())));
  if (isNew && error.empty()) AppendLogEntry("created file (" + file + ")");
  static bool failed = false;  // said once, not every five minutes
  if (!std::exchange(failed, !error.empty())) ConfirmWritten(file, error);
}

}  // namespace

bool WriteStringToFile(const std::string& file, std::string_view text) {
  if (file.empty()) return false;
  const std::string folder(FolderOf(file));
  if (!folder.empty() && !MakeFolders(folder)) {
    return ConfirmWritten(folder, Say("ﾌｫﾙﾀﾞを作成できません", "The folder can't be made"));
  }
  return ConfirmWritten(file, WriteFile(file, TextToFile(text)));
}

bool SaveTreeToFile(const Document& document, const std::string& file) {
  const bool isNew = !FileExists(file);
  if (!WriteStringToFile(file, WriteTreeText(document.tree.Root()))) return false;
  if (&document == &MainDocument()) AppendLogEntry((isNew ? "created file (" : "saved file (") + file + ")");
  return true;
}

bool SaveDocument() {
  CommitEdits();
  Document& document = MainDocument();
  if (IsUnnamed(document)) return SaveTreeAs(document);
  const Busy busy(Reason::Saving);
  const std::string rootText = document.tree.Root()->text;
  StampRootFileHeader(document, ChangeExtension(document.fileName, GetExtOfLanguage(document.language)));
  if (document.tree.Selected() == document.tree.Root() && rootText != document.tree.Root()->text) {
    ShowNodeText(document, document.tree.Root());
  }
  if (!BackupBeforeSave(document) || !SaveTreeToFile(document, document.fileName)) {
    document.modified = true;
    return false;
  }
  SaveDataFile(document);
  document.modified = false;
  AddToPrevFiles(document, document.fileName);
  return true;
}

bool SaveIfPresave(const Document& document) {
  return !document.modified || !FindSettingNode(document.tree, "_presave") || SaveDocument();
}

void AutoBackupTree() {
  if (option::AutoBackUp) WriteCopy(AutoBackupPath());
}

void CountEditEvent() {
  if (editEvents > 100) BackUpEdits();
  ++editEvents;
}

void BackUpEdits() {
  if (!MainDocument().modified && editEvents == 0) return;
  editEvents = 0;
  AutoBackupTree();
}

void AutoSaveTree() {
  if (option::AutoSave) WriteCopy(AutoSavePath());
}

static void SaveDocument(Command&) {
  SaveDocument();
  UpdateWindowTitle();
}
static const CommandEntry saveDocument{"SaveDocument", SaveDocument};
